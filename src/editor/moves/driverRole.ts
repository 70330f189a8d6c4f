import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { currentLogDate, getCurrentLogDate } from '../../elog/day/shownDay.ts'
import { saveEldEdits } from '../../elog/events/eldEvents.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { leaveEngineNetwork } from '../../link_wifi_ble/wifi/deviceNetwork.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { routeData } from '../../records/route/routeData.ts'
import { NON_DRIVER, selectMoveType } from './selectMoveType.ts'

/** Asks the phone's driver whether he becomes the co-driver, or drives again. */
export async function toggleDriverRole(): Promise<void> {
  if (mustWait()) return
  const becomesDriver = routeData.coDriverNotDriving
  const question = becomesDriver
    ? 'Do you want to become the driver?'
    : 'Do you want to become a non-driver or co-driver?'
  if ((await confirmMessage(question, 'DRIVER SELECTION', ['Yes', 'No'])) !== 1) return
  if (!selectMoveType(becomesDriver ? NO_MOVE : NON_DRIVER)) return

  // The warning about a missing engine device waits from now on, so that the device can be found.
  if (becomesDriver) engineLink.lastPluginCheck = Date.now()
  else void leaveEngineNetwork('disconnectIoSixWiFi')
  await saveEldEdits(
    `Setting to ${becomesDriver ? 'Driver' : 'Non-Driver'} mode for ${getCurrentLogDate()}`,
    { logDate: currentLogDate() },
  )
  await storeJobState('forced')
}
