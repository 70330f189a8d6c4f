import { configText } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { calendarOf, todayMidnight } from '../../core/time/clock.ts'
import { officersDays } from '../../eldfile/officersDays.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { withPicked } from './dayRange.ts'
import { chooseEmail } from './emailLog.ts'
import { text } from './texts.ts'

export const WEB_SERVICES = 0
export const WEB_SERVICES_RANGE = 1
export const OFFICERS_BLUETOOTH = 2
export const OFFICERS_BLUETOOTH_RANGE = 3
export const USB_DRIVE = 4
export const EMAIL = 5
export type SendType = 0 | 1 | 2 | 3 | 4 | 5

export const sendPanel = record(() => ({
  sendType: WEB_SERVICES as SendType,
  emailAddress: '',
  /** The error at the address field. */
  refusal: '',
  cc: false,
  comment: '',
  firstDay: 0,
  lastDay: 0,
}))

/** Sets the usual way of sending. Called when the view opens. */
export function setSendDefaults(shownDay: number): void {
  setElogFileTime()
  Object.assign(sendPanel, { sendType: isDateAOBRD(shownDay) ? EMAIL : WEB_SERVICES, cc: false, comment: '' })
}

export function setElogFileTime(): void {
  Object.assign(sendPanel, officersDays())
}

/** Whether the panel may open. Begins to upload the log, so that the server has all of it when the officer asks for the file. */
export function sendElog(): boolean {
  if (mustWait('truck moves')) return false
  void uploadELD('sendElog')
  setElogFileTime()
  Object.assign(sendPanel, { emailAddress: configText('LAST_ELD_EMAIL'), refusal: '' })
  void getBackgroundPoint()
  return true
}

export const selectEldFileStartDate = () => selectDate('firstDay', text('send.firstDay'))
export const selectEldFileEndDate = () => selectDate('lastDay', text('send.lastDay'))

async function selectDate(changed: 'firstDay' | 'lastDay', title: string): Promise<void> {
  const picked = await phone.dialogs.pickDate(title, calendarOf(sendPanel[changed])).answer
  if (picked !== 'cancelled')
    Object.assign(sendPanel, withPicked(sendPanel, changed, picked, todayMidnight()))
}

export async function selectEmail(): Promise<void> {
  sendPanel.emailAddress = (await chooseEmail()) || sendPanel.emailAddress
}
