import { remember, selectEmail } from '../../config/lookups/pickers.ts'
import { setConfigSettingsStr } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { BY_EMAIL, queueForOfficer } from '../../eldfile/deliver/queue.ts'
import type { Delivery } from '../../eldfile/generate.ts'
import type { DayRange } from '../../eldfile/load/load.ts'
import { roadside } from '../../records/log/roadside.ts'
import { waitUploadFile } from './uploadRequest.ts'

type EmailRequest = { day: number; address: string; copy: boolean; comment: string; range?: DayRange }

/** The error at the address field, or an empty text. */
export const refusalOf = (address: string) =>
  /^\S+$/.test(address) ? '' : 'Oops, your email address is invalid'

/** Asks the server to mail the log of a day. `queued`: the request is stored, and will be sent by itself. */
export async function saveEmailToQueue(request: EmailRequest): Promise<Delivery> {
  const delivery = await waitUploadFile(
    (cancelled) => queueEmail(request, cancelled),
    'There was a problem saving the email address, please try again.',
  )
  if (delivery === 'queued') showToast('Your Log is being emailed.', 'long', 'center')
  return delivery
}

async function queueEmail(
  { day, address, copy, comment, range }: EmailRequest,
  cancelled: AbortSignal,
): Promise<Delivery> {
  await remember('SEND_EMAIL_LIST', address)
  await setConfigSettingsStr('LAST_ELD_EMAIL', address)
  if (cancelled.aborted) return 'cancelled'

  roadside.inspectorMessage = cleanReason(comment.replace(/[\r\n]/g, ' ')).slice(0, 60)
  const body = roadside.inspectorMessage
  const delivery = await queueForOfficer({ type: BY_EMAIL, body, day, address, copy, ...range })
  if (delivery === 'queued') deviceLog('Wrote email to DB from ELog Send')
  return delivery
}

/** Lets the driver pick an address that he has used before. Empty if he picks none, undefined if there is none. */
export async function chooseEmail(): Promise<string | undefined> {
  const picked = await selectEmail()
  if (picked === undefined)
    void showMessage('There are no email addresses in the list', 'EMAIL ADDRESSES', 'Close')
  return picked
}
