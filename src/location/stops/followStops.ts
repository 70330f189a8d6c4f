import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { signal } from '../../core/signal.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { appState } from '../../records/app/appState.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, isRestAssumed } from '../../records/log/duty.ts'
import { OFF_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { aboardAt, isTruckLeftOffDuty } from '../aboard.ts'
import { tellLeftRadius } from '../radius/leftRadius.ts'
import { processRoute } from './processRoute.ts'
import { changeRoute, knownVisits, routeOf, setVisits } from './routeDay.ts'
import { measureRadius } from './shortHaulDistance.ts'
import { stopRules } from './stopRules.ts'
import { noticeYard } from './yard.ts'

/** He has come to a stop, or left one. */
export const stopsReached = signal()

/** Takes a live position of a driver who has begun his day: he may arrive at a stop, or leave one. `isAtWork`: there, and with his truck. */
export function followStops(fix: Fix, isAtWork: boolean): void {
  const today = todayMidnight()
  takePosition(fix, isAtWork)
  const before = routeOf(today)
  // The radius is the truck's. Off duty, the driver may take his own car anywhere.
  const after = isAtWork ? measureRadius(before, fix, stopRules(today)) : before
  if (changeRoute(today, after)) void storeJobState()
  if (after[1]?.outside100Nautical === fix.at) void tellLeftRadius(today, fix)
  noticeYard(fix.speedMetersPerSecond)
}

/** Takes a live position of a driver whose day hasn't begun. */
export const leaveStops = (fix: Fix) => takePosition(fix, false)

function takePosition(fix: Fix, isAtWork: boolean): void {
  // Who signs out has left his stop, while his phone still sends the day's last records from there.
  if (appState.logoutInProcess) return
  const today = todayMidnight()
  const visits = processRoute(knownVisits(), fix, {
    ...stopRules(today),
    isAtWork,
    // A phone that stands still tells its position minutes later.
    began: duty.chosenDuty > SLEEPER && duty.chosenAt >= today ? duty.chosenAt : undefined,
    // A device with Wi-Fi is heard by turns. If the truck drove when it was heard last, the driver halts in it.
    isInOwnCar: !aboardAt(fix) && obdData.rawSpeed === 0 && isTruckLeftOffDuty(),
    offDutySince: duty.currentDuty === OFF_DUTY && !isRestAssumed() ? duty.chosenAt : undefined,
  })
  // Some times change without a new position: a visit ends by silence. The replay every five minutes brings those.
  if (visits === knownVisits()) return
  if (setVisits(visits)) stopsReached.emit()
  void storeJobState()
}
