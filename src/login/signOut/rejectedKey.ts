// A driver who signs in on another phone is signed out on this one: the carrier rejects this phone's key.
import { clearSignIn } from '../../config/signIn.ts'
import { GET_USER_SETTINGS } from '../../core/commands.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { askToSignIn, noteAcceptance } from '../../jobs/sync/rejectedKeys.ts'
import { WHY_REVOKED } from '../../jobs/sync/wishes.ts'
import { keepRouteTimes } from '../../jobs/times/pastRouteTimes.ts'
import { deviceDetails } from '../../server/deviceDetails.ts'
import { request } from '../../server/request.ts'
import { restartApplication } from '../nextRun/restartApplication.ts'
import { isEnding } from '../nextRun/restartOnWish.ts'
import { NOT_STORED } from './texts.ts'

export const askWhoDrives = async () =>
  request(GET_USER_SETTINGS, { MOBILE_DETAILS: JSON.stringify(await deviceDetails()) })

export async function isKeyRejected(): Promise<boolean> {
  const reply = await askWhoDrives()
  return !reply.ok && reply.why === 'key rejected'
}

/**
 * Signs the driver out without sending anything: his unsent work stays on the phone for his next sign-in. The app restarts, so
 * that nothing of him is left in memory. False if the phone can't store what is still in memory, or the sign-out itself.
 */
export async function leaveWithoutKey(): Promise<boolean> {
  // Stores the times of the driver's stops. His next sign-in begins without this run's route, and couldn't work them out.
  await keepRouteTimes()
  if (!(await storeAllHeld()) || !(await clearSignIn([], { KEY_REVOKED: 1 }))) return false
  await restartApplication()
  return true
}

/** The driver has read that his key is rejected. Asks the server once more: if it takes the key again, he stays signed in. */
export async function leaveRevoked(): Promise<void> {
  if (isEnding()) return
  modalShowTry('Logging in . . .')
  const reply = await askWhoDrives().finally(modalHideTry)
  if (reply.ok) return noteAcceptance()
  if (reply.why !== 'key rejected')
    return showMessage('No data connection try again later.', 'No Data Connection', 'Ok')
  // The driver may have set off while the server answered. He stays signed in, so that the drive is recorded as his.
  if (isTruckMoving()) return askToSignIn()
  if (!(await leaveWithoutKey())) await showMessage(NOT_STORED, 'LOG OUT', 'Ok')
}

/** The driver taps the line on the home page that says he is signed in elsewhere. */
export async function signInAgain(): Promise<void> {
  if (mustWait('truck moves')) return
  const buttons = ['Log In Here', 'Cancel']
  if ((await confirmMessage(WHY_REVOKED, 'ANOTHER DEVICE', buttons)) === 1) await leaveRevoked()
}
