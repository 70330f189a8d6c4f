import { db } from '../../config/db.ts'
import { getPeopleID, IS_OWN } from '../../config/signIn.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import type { Delivery } from '../../eldfile/generate.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { uploads } from '../../records/carrier/uploads.ts'

/** What is asked for without a network is dropped, and the driver told. */
export async function hasNetworkToSend(): Promise<boolean> {
  if (checkConnection()) return true
  void saveEldEdits(`Attempt to send eld file with no internet access on ${formatDate(Date.now(), 8)}`, {
    type: AUDIT_NOTE,
  })
  await confirmMessage(
    'You do not currently have an internet connection. To send logs you must have a connection to the internet. Please connect to the internet and try again.',
    'SEND ELD FILE',
    ['Continue'],
  )
  return false
}

const PROBLEM = 'There was a problem sending the log, please try again.'

/**
 * Shows that a request is on its way until all that waits has left the phone, and lets the driver cancel it. Answers as
 * soon as it is known what became of the request; of a failed one the driver has read.
 */
export async function waitUploadFile(
  ask: (cancelled: AbortSignal) => Promise<Delivery>,
  problem = PROBLEM,
): Promise<Delivery> {
  const cancel = new AbortController()
  const dialog = raisePrompt({
    title: 'UPLOAD REQUESTED',
    msg: 'Waiting for files to be uploaded.',
    msg2: waitingText(),
    buttons: ['Cancel Request'],
    forAnyone: true,
  })
  const request = { isOpen: true, isQueued: false }
  void dialog.answer.then(({ button }) => {
    request.isOpen = false
    if (button !== 1) return
    cancel.abort()
    void emptySendQueue()
  })
  void keepUpToDate(request, dialog)

  const delivery = await ask(cancel.signal)
  // Its row may have been on its way into the queue, and went with the others.
  if (cancel.signal.aborted && delivery !== 'on the drive') return 'cancelled'
  request.isQueued = delivery === 'queued'
  if (!request.isQueued) dialog.withdraw()
  if (delivery === 'failed') void showMessage(problem, 'SEND PROBLEM', 'Close')
  return delivery
}

async function keepUpToDate(
  request: { isOpen: boolean; isQueued: boolean },
  dialog: ReturnType<typeof raisePrompt>,
): Promise<void> {
  while (request.isOpen) {
    await wait(10 * SECOND)
    if (request.isQueued && uploads.sendQItems === 0) dialog.withdraw()
    else dialog.setMsg2(waitingText())
  }
}

const waitingText = () =>
  `Waiting on data for ${uploads.sendQItems || 1} record(s) to upload. Once uploaded this dialog will close. To cancel the request click the button below.`

/** Earlier requests go with the cancelled one. */
async function emptySendQueue(): Promise<void> {
  void saveEldEdits(`Driver cancelled Sending Logs ${formatDate(Date.now(), 7)}`, { type: AUDIT_NOTE })
  const emptied = await db.write(`DELETE FROM sendqueue WHERE ${IS_OWN}`, [getPeopleID()])
  if (emptied.ok) uploads.sendQItems = 0
}
