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

/** The driver signs out or closes the app: then no order may restart it. */
export const isEnding = () => appState.logoutInProcess || appState.shuttingDown

/** Restarts the app on the carrier's order. `when idle`: waits until no officer reads the log, and no log is sent or fetched. */
export async function restartOnWish(when: 'now' | 'when idle'): Promise<void> {
  if (when === 'when idle') await driverHasPhone()
  if (isEnding()) return
  const isSettled = when === 'now' || (await settleLog())
  // If the phone can't store what is in memory, the app isn't restarted.
  if (isSettled && (await storeAllHeld()) && !isEnding()) return restartApplication()
  startUploadCycle()
  void startUpdateElog()
}

const CHECKS = 10

/** False if the log was still being fetched at the last check. Then the app isn't restarted. */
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
