import { confirmMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { generateEldFileEightDays } from '../../eldfile/generate.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { refusalOf, saveEmailToQueue } from './emailLog.ts'
import {
  EMAIL,
  OFFICERS_BLUETOOTH,
  OFFICERS_BLUETOOTH_RANGE,
  type SendType,
  sendPanel,
  setElogFileTime,
  USB_DRIVE,
  WEB_SERVICES,
  WEB_SERVICES_RANGE,
} from './sendPanel.ts'
import { hasNetworkToSend, waitUploadFile } from './uploadRequest.ts'

const WAYS = {
  [WEB_SERVICES]: sendEightDays,
  [WEB_SERVICES_RANGE]: sendRange,
  [OFFICERS_BLUETOOTH]: async () => (await isOfficerReady()) && sendEightDays(),
  [OFFICERS_BLUETOOTH_RANGE]: async () => (await isOfficerReady()) && sendRange(),
  [USB_DRIVE]: saveToUSB,
  [EMAIL]: sendEmail,
} satisfies Record<SendType, (day: number) => Promise<unknown>>

/** Sends the log as chosen in the panel. The panel stays open if the address is refused. */
export async function sendELDFile(day: number, closePanel: () => void): Promise<void> {
  const { sendType, emailAddress, cc, comment } = sendPanel
  sendPanel.refusal = sendType === EMAIL ? refusalOf(emailAddress) : ''
  if (sendPanel.refusal) return
  closePanel()
  if (!(await hasNetworkToSend())) return
  note(
    `Attempt to send eld file Type = ${sendType}, email = ${emailAddress}, ${Number(cc)}, Comment = ${comment}, ${now()}`,
  )
  await WAYS[sendType](day)
}

const now = () => formatDate(Date.now(), 'MM/DD/YYYY HH:mm')
const note = (what: string) => void saveEldEdits(what, { type: AUDIT_NOTE })

const isOfficerReady = async () =>
  (await confirmMessage(
    "Connect to the Enforcement Officer's Bluetooth internet connection using their instructions and tap 'Ready'",
    'SEND ELD FILE',
    ['Ready', 'Cancel'],
  )) === 1

async function sendEightDays(): Promise<void> {
  setElogFileTime()
  const { comment, firstDay, lastDay } = sendPanel
  const delivery = await waitUploadFile((cancelled) =>
    generateEldFileEightDays({ inspectorMessage: comment, cancelled }),
  )
  if (delivery !== 'queued') return
  tellSent()
  note(
    `Your Log is being sent. Comment = ${comment}, ${formatDate(firstDay, 'MM/DD/YYYY HH:mm')} - ${formatDate(lastDay, 'MM/DD/YYYY HH:mm')}`,
  )
}

async function sendRange(): Promise<void> {
  const { comment, firstDay, lastDay } = sendPanel
  const delivery = await waitUploadFile((cancelled) =>
    generateEldFileEightDays({ inspectorMessage: comment, range: { firstDay, lastDay }, cancelled }),
  )
  if (delivery === 'queued') tellSent()
}

const tellSent = () => showToast('Your Log is being sent.', 'long', 'center')

async function saveToUSB(): Promise<void> {
  setElogFileTime()
  const { comment } = sendPanel
  const delivery = await waitUploadFile((cancelled) =>
    generateEldFileEightDays({ saveToUSBDrive: true, inspectorMessage: comment, cancelled }),
  )
  if (delivery !== 'on the drive') return
  showToast(text('send.onDrive'), 'long', 'center')
  note(`Your Log is being sent via USB. Comment = ${comment}, ${now()}`)
}

async function sendEmail(day: number): Promise<void> {
  const { emailAddress: address, cc: copy, comment, firstDay, lastDay } = sendPanel
  const delivery = await saveEmailToQueue({ day, address, copy, comment, range: { firstDay, lastDay } })
  if (delivery === 'queued') note(`Your Log is being emailed. Comment = ${comment}, ${now()}`)
}
