import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { popPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { getTruckLogData } from '../../elog/day/shownDay.ts'
import { vehicleInMotion } from '../../engine/motion/motionGate.ts'

const { after } = ownTimers()

/** What the driver has changed on the page outlasts the app. False while a moving truck keeps the page open. */
export function leavePage(): boolean {
  if (vehicleInMotion()) return false
  void storeJobState()
  void popPage()
  return true
}

/** The shown log day may be judged otherwise by now. */
export const redrawLogSoon = () => after('log', 2 * SECOND, () => getTruckLogData())
