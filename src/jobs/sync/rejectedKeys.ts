import { getLoginStatus } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { keyRevoked, WHY_REVOKED } from './wishes.ts'

/** More rejections in a row are no mishap of the server's. */
const MOST_REJECTIONS = 8

const MESSAGE =
  'The credentials for this device have been revoked or changed please login again. To prevent this in the future always logout of a device before logging into another one.'

const state = record(() => ({
  rejections: 0,
  /** Stays true without a network, until the carrier accepts the driver's key again: the log on this phone may be old. */
  isDoubted: false,
  notice: undefined as RaisedPrompt | undefined,
}))

/** Whether the driver has most likely signed in on another phone, which then knows more of his day. */
export const isKeyDoubted = () => state.isDoubted

/** Whether it takes a few more answers to tell a mishap from a sign-in on another phone. */
export const isKeyUnsettled = () => state.rejections > 0 && state.rejections <= MOST_REJECTIONS

export function forgetRejections(): void {
  state.rejections = 0
}

export function noteAcceptance(): void {
  forgetRejections()
  state.isDoubted = false
  state.notice?.withdraw()
}

/**
 * Counts a rejection. A driver whose key stays rejected must sign in again. What he hasn't sent waits on the phone until then, as the
 * carrier wouldn't take it.
 */
export async function countRejection(): Promise<void> {
  if (!getLoginStatus() || state.notice) return
  state.rejections++
  state.isDoubted ||= state.rejections > 1
  if (state.rejections > MOST_REJECTIONS && mobileSettings.ResetDataOnBadUserKey) await askToSignIn()
}

/** Asks the driver to sign in again, once the truck stands. */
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
  // If the phone is too full to sign the driver out, he is asked again after as many rejections.
  forgetRejections()
  keyRevoked.emit()
}
