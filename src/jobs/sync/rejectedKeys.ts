import { getLoginStatus } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { keyRevoked, WHY_REVOKED } from './wishes.ts'

/** So many in a row are no mishap of the server's. */
const MOST_REJECTIONS = 8

const MESSAGE =
  'The credentials for this device have been revoked or changed please login again. To prevent this in the future always logout of a device before logging into another one.'

const state = record(() => ({
  rejections: 0,
  /** Until the carrier knows the driver's key again: without a network, what this phone shows is as old as before. */
  isDoubted: false,
  notice: undefined as RaisedPrompt | undefined,
}))

/** The driver has most likely signed in on another phone, which knows more of his day than this one. */
export const isKeyDoubted = () => state.isDoubted

/** A few more answers tell a mishap from a sign-in elsewhere. */
export const isKeyUnsettled = () => state.rejections > 0 && state.rejections <= MOST_REJECTIONS

/** Only what comes in a row counts. */
export function forgetRejections(): void {
  state.rejections = 0
}

/** The carrier knows the driver's key again. */
export function noteAcceptance(): void {
  forgetRejections()
  state.isDoubted = false
  state.notice?.withdraw()
}

/** Whose key stays rejected must sign in again. What he hasn't sent waits for him: the carrier wouldn't take it now. */
export async function countRejection(): Promise<void> {
  if (!getLoginStatus() || state.notice) return
  state.rejections++
  state.isDoubted ||= state.rejections > 1
  if (state.rejections > MOST_REJECTIONS && mobileSettings.ResetDataOnBadUserKey) await askToSignIn()
}

/** He reads it when the truck stands. */
export async function askToSignIn(): Promise<void> {
  if (state.notice) return
  state.notice = raisePrompt({
    title: '!!! DEVICE CHANGED !!!',
    msg: WHY_REVOKED,
    msg2: MESSAGE,
    buttons: ['Ok'],
  })
  const { button } = await state.notice.answer
  state.notice = undefined
  if (button === 0) return
  // Where a full phone keeps him signed in, he is asked again after as many.
  forgetRejections()
  keyRevoked.emit()
}
