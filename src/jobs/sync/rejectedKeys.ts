import { getLoginStatus } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { keyRevoked } from './wishes.ts'

/** So many in a row are no mishap of the server's. */
const MOST_REJECTIONS = 8

const MESSAGE =
  'The credentials for this device have been revoked or changed please login again. To prevent this in the future always logout of a device before logging into another one.'

const state = record(() => ({ rejections: 0, notice: undefined as RaisedPrompt | undefined }))

/** Only what comes in a row counts. */
export function forgetRejections(): void {
  state.rejections = 0
}

/** The carrier knows the driver's key again. */
export function noteAcceptance(): void {
  forgetRejections()
  state.notice?.withdraw()
}

/** Whose key stays rejected must sign in again. What he hasn't sent waits for him: the carrier wouldn't take it now. */
export async function countRejection(): Promise<void> {
  if (!getLoginStatus() || !mobileSettings.ResetDataOnBadUserKey || state.notice) return
  state.rejections++
  if (state.rejections <= MOST_REJECTIONS) return
  state.notice = raisePrompt({ title: '!!! DEVICE CHANGED !!!', msg: MESSAGE, buttons: ['Ok'] })
  const { button } = await state.notice.answer
  state.notice = undefined
  if (button === 0) return
  // Where a full phone keeps him signed in, he is asked again after as many.
  forgetRejections()
  keyRevoked.emit()
}
