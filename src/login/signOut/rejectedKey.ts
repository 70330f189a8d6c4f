// Whoever signs in on another phone is signed out on this one: the carrier rejects his key here.
import { clearSignIn } from '../../config/signIn.ts'
import { GET_USER_SETTINGS } from '../../core/commands.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { askToSignIn, noteAcceptance } from '../../jobs/sync/rejectedKeys.ts'
import { WHY_REVOKED } from '../../jobs/sync/wishes.ts'
import { keepOwnTimes } from '../../jobs/times/pastRouteTimes.ts'
import { motion } from '../../records/engine/motion.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { request } from '../../server/request.ts'
import { restartApplication } from '../nextRun/restartApplication.ts'
import { isEnding } from '../nextRun/restartOnWish.ts'
import './texts.ts'

export const askWhoDrives = async () =>
  request(GET_USER_SETTINGS, { MOBILE_DETAILS: JSON.stringify(await deviceDetails()) })

export async function isKeyRejected(): Promise<boolean> {
  const reply = await askWhoDrives()
  return !reply.ok && reply.why === 'key rejected'
}

/**
 * His work waits for him on the phone. A run of the app knows one driver: whoever signs in next finds nothing of his in
 * memory, and nothing at work for him. False when the phone can't store what it still holds of him, or that he has left: the
 * next run would lack the one, or begin with him again.
 */
export async function leaveWithoutKey(): Promise<boolean> {
  // His next sign-in begins without this run's route.
  await keepOwnTimes()
  if (!(await storeAllHeld()) || !(await clearSignIn([], { KEY_REVOKED: 1 }))) return false
  await restartApplication()
  return true
}

/** The server may know his key again by the time he has read that it doesn't: he works on. */
export async function leaveRevoked(): Promise<void> {
  if (isEnding()) return
  modalShowTry('Logging in . . .')
  const reply = await askWhoDrives().finally(modalHideTry)
  if (reply.ok) return noteAcceptance()
  if (reply.why !== 'key rejected')
    return showMessage('No data connection try again later.', 'No Data Connection', 'Ok')
  // He may have set off while a slow line answered: the drive is recorded as his.
  if (isTruckMoving(motion.gpsMotionThreshHold)) return askToSignIn()
  if (!(await leaveWithoutKey())) await showMessage(text('logout.notStored'), 'LOG OUT', 'Ok')
}

/** Asked for by the driver, who needn't wait until it is sure. */
export async function signInAgain(): Promise<void> {
  if (mustWait('truck moves')) return
  const buttons = ['Log In Here', 'Cancel']
  if ((await confirmMessage(WHY_REVOKED, 'ANOTHER DEVICE', buttons)) === 1) await leaveRevoked()
}
