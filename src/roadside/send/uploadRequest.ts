import { watch } from 'vue'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import type { Delivery } from '../../eldfile/generate.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { uploads } from '../../records/carrier/uploads.ts'

/** False without a network: the driver is told, and the request isn't stored for later. */
export async function hasNetworkToSend(): Promise<boolean> {
  if (checkConnection()) return true
  const at = formatDate(Date.now(), 'MM/DD/YYYY HH:mm')
  void saveEldEdits(`Attempt to send eld file with no internet access on ${at}`, { type: AUDIT_NOTE })
  await confirmMessage(
    'You do not currently have an internet connection. To send logs you must have a connection to the internet. Please connect to the internet and try again.',
    'SEND ELD FILE',
    ['Continue'],
  )
  return false
}

const PROBLEM = 'There was a problem sending the log, please try again.'

const CANCEL = 2

/** When the officer's last request was sent, for a line on his page. 0: none yet. */
export const sentLog = record(() => ({ at: 0 }))

const queue = record(() => ({ timesEmptied: 0 }))

/**
 * Makes a request, and shows a dialog with "Cancel" until everything that waits has been sent. Answers as soon as the request
 * is stored, sent, cancelled or has failed. A failure has been told by then.
 */
export async function waitUploadFile(
  ask: (cancelled: AbortSignal) => Promise<Delivery>,
  problem = PROBLEM,
): Promise<Delivery> {
  sentLog.at = 0
  const cancel = new AbortController()
  const dialog = raisePrompt({
    title: 'UPLOAD REQUESTED',
    msg: 'Waiting for files to be uploaded.',
    msg2: 'You can close this: the log is sent all the same.',
    buttons: ['Close', 'Cancel Request'],
    showsWork: true,
    forAnyone: true,
  })
  void dialog.answer.then(({ button }) => {
    if (button !== CANCEL) return
    cancel.abort()
    void emptySendQueue()
  })

  const delivery = await ask(cancel.signal)
  // Cancelled while the row was being stored: it was deleted with the others.
  if (cancel.signal.aborted && delivery !== 'on the drive') return 'cancelled'
  if (delivery === 'queued') void tellWhenSent(dialog)
  else dialog.withdraw()
  if (delivery === 'failed') void showMessage(problem, 'SEND PROBLEM', 'Close')
  return delivery
}

/** Tells when the request has been sent, even if the dialog was closed. A later request that is cancelled deletes this one, too. */
async function tellWhenSent(dialog: RaisedPrompt): Promise<void> {
  const driver = getPeopleID()
  const { timesEmptied } = queue
  await nothingWaits()
  dialog.withdraw()
  if (timesEmptied !== queue.timesEmptied || driver !== getPeopleID()) return
  sentLog.at = Date.now()
  showToast('Your log has been sent.', 'long', 'center')
}

const nothingWaits = (): Promise<void> =>
  new Promise((resolve) => {
    if (uploads.sendQItems === 0) resolve()
    else
      watch(
        () => uploads.sendQItems === 0,
        () => resolve(),
        { once: true },
      )
  })

/** Deletes all waiting requests of the driver, not only the cancelled one. */
async function emptySendQueue(): Promise<void> {
  const emptied = await db.write('DELETE FROM sendqueue WHERE peopleid = ?', [getPeopleID()])
  if (!emptied.ok) {
    void showMessage(
      'The phone could not cancel the request. The log may still be sent.',
      'SEND PROBLEM',
      'Close',
    )
    return
  }
  queue.timesEmptied++
  uploads.sendQItems = 0
  void saveEldEdits(`Driver cancelled Sending Logs ${formatDate(Date.now(), 'YYYY-MM-DD HH:mm:ss')}`, {
    type: AUDIT_NOTE,
  })
}
