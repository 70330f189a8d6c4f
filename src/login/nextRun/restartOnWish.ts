import { driverHasPhone } from '../../config/officer.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { startUpdateElog, stopUpdateElog } from '../../recording/minute/minuteUpdate.ts'
import { appState } from '../../records/app/appState.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'
import { startUploadCycle, stopUploadCycle } from '../../upload/uploadCycle.ts'
import { restartApplication } from './restartApplication.ts'

/** A driver who signs out or closes the app ends it himself, and in order. */
export const isEnding = () => appState.logoutInProcess || appState.shuttingDown

/** On the carrier's order. `when idle`: an officer reads to the end, and a log that is on its way, up or down, arrives first. */
export async function restartOnWish(when: 'now' | 'when idle'): Promise<void> {
  if (when === 'when idle') await driverHasPhone()
  if (isEnding()) return
  const isSettled = when === 'now' || (await settleLog())
  // What the phone can't store now would be lost: the app goes on.
  if (isSettled && (await storeAllHeld()) && !isEnding()) return restartApplication()
  startUploadCycle()
  void startUpdateElog()
}

const CHECKS = 10

/** False when the log was still coming down at the last check: then the driver goes on with it. */
async function settleLog(): Promise<boolean> {
  stopUpdateElog()
  stopUploadCycle()
  for (let check = 0; check < CHECKS; check++) {
    await wait(2 * SECOND)
    if (logLoading.getElogActive) continue
    await Promise.race([uploadELD('RestartApp'), wait(15 * SECOND)])
    return true
  }
  return false
}
