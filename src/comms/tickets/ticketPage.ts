/*
 * Takes a support ticket from the driver's typing to a row in `tickets`, and starts the upload. An
 * opened page works directly on the shared `draft`, while `fault` and `isBusy` begin afresh with
 * each opening. `exitTicket` cleans, checks and stores the text; only a successful insert empties
 * the draft, closes the page and leads on to `sendOrTell`. A fault or a failed insert leaves the
 * page open with the text in it.
 */
import { reactive, toRefs } from 'vue'
import { db } from '../../config/db.ts'
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { getJobState } from '../../config/snapshot/storeJobState.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { phone } from '../../platform/phone.ts'
import { uploadTicketQueue } from '../../upload/sendQueue/tickets.ts'
import { cleanDetails, type Fault, faultOf, notesOf } from './ticketText.ts'

/** What the driver has typed outlives the page. His phone number stays for the next ticket, too. */
const draft = record(() => ({ ticketDetails: '', driverContact: '' }))

const AGREEMENT =
  'In order to use the field ticket support feature it requires you enter a phone number so that we can contact you concerning your issue. Google requires that you confirm the entry of a phone number into our system. Please select ALLOW below to permit the entry and collection a phone number.'
const OFFLINE =
  'You are not currently connected to the internet. Your field ticket has been saved and will be sent to support once you have connected to the internet via WiFi or cellular.'

const leave = () => closePage('ticket')

/**
 * Empties the description before it closes the page, whereas `leave` alone keeps it for the next
 * opening. A stored ticket and a refused phone agreement end here, too.
 */
function cancelTicket(): Promise<void> {
  draft.ticketDetails = ''
  return leave()
}

export function openTicketPage() {
  // `toRefs` ties both fields to `draft`, and `reactive` unwraps them, so that typing into the
  // page writes to the draft. Spreading `draft` itself would only copy its two strings.
  const page = reactive({
    ...toRefs(draft),
    fault: undefined as Fault | 'not stored' | undefined,
    isBusy: false,
  })

  const exitTicket = oneAtATime(page)(async () => {
    // Cleaning comes first, as `faultOf` counts characters: 29 letters and a trailing space are 29
    // again and too short. The page then shows the very text that is stored.
    page.ticketDetails = cleanDetails(page.ticketDetails)
    page.fault = faultOf(page.ticketDetails, page.driverContact)
    if (page.fault) return
    if (await store(notesOf(page.ticketDetails, page.driverContact))) {
      // Only now is the text in the database, so the draft may go. The page closes before
      // `sendOrTell`, which offline waits until the driver has closed its message.
      await cancelTicket()
      await sendOrTell()
    } else page.fault = 'not stored'
  })

  return { page, exitTicket, cancelTicket, leave }
}

/**
 * False when the insert fails; `exitTicket` then shows 'not stored' and keeps the draft.
 */
async function store(notes: string): Promise<boolean> {
  const sql = 'INSERT INTO tickets (peopleid, timestamp, notes, snapshot) VALUES (?, ?, ?, ?)'
  // The job state is taken now and stored with the ticket, so a ticket that goes up hours later
  // still tells how things stood when it was written.
  const values = [getPeopleID(), Date.now(), notes, getJobState()]
  return (await db.transact([{ sql, values }])).ok
}

async function sendOrTell(): Promise<void> {
  // Not awaited, so neither the message nor the end of `exitTicket` depends on how long the upload
  // takes. The row is already stored at this point.
  void uploadTicketQueue()
  if (checkConnection()) return
  const note = `Attempted to send a field ticket with no internet access on ${formatDate(Date.now(), 'MM/DD/YYYY HH:mm')}`
  void saveEldEdits(note, { type: AUDIT_NOTE })
  await showMessage(OFFLINE, 'NO INTERNET', 'Close')
}

/** Android's app store demands that the driver agrees once before he enters a phone number. */
export async function askForPhoneEntry(): Promise<void> {
  const { platform } = await phone.device.details()
  // Any value but 0 counts as agreed. A refusal is not stored, so the question comes again the
  // next time.
  if (platform !== 'Android' || configNumber('AGREE_PHONE_ENTRY') !== 0) return
  // The answer is the place of the button, counted from 1: ALLOW gives 1, and anything else goes
  // on to the refusal below.
  if ((await confirmMessage(AGREEMENT, 'ALLOW PHONE NUMBER ENTRY', ['ALLOW', 'DISALLOW'])) === 1) {
    await setConfigSettingsStr('AGREE_PHONE_ENTRY', 1)
    await saveEldEdits('Allow entry of Phone number', { type: AUDIT_NOTE })
    return
  }
  await cancelTicket()
  const needed = 'Phone number entry is required for the use of the field ticket feature.'
  await showMessage(needed, 'FIELD TICKET CONTACT', 'Close')
}
