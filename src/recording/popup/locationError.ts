import { HOUR } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { malfunctionEvent } from '../../elog/events/seqEvents.ts'
import { addSeqEvent } from '../../elog/events/sequence.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'

/** The time without a position counts only once the truck has driven so many km without one. */
const FREE_KM = 8
/** More time without a position in one day is a malfunction. */
const MOST_LOST = HOUR

/** Call it whenever the phone gets a position, or fails to. */
export function setLocationError(hasFailed: boolean): void {
  positionLoss.locationError = hasFailed
  if (hasFailed) countLoss(Date.now())
  else endLoss(Date.now())
}

/** Call it when a log page needs a town, and no position tells one. */
export function noteLostPosition(): void {
  if (!positionLoss.locationError) tellOfLoss()
  setLocationError(true)
}

function countLoss(now: number): void {
  const rawOdometer = dashboard.rawOdometer ?? 0
  if (!positionLoss.locationErrorOdometer) {
    positionLoss.locationErrorOdometer = rawOdometer
    positionLoss.locationErrorOdometerStartTime = now
  }
  const { locationErrorOdometer, locationErrorOdometerStartTime8K } = positionLoss
  const isFar = rawOdometer - locationErrorOdometer > FREE_KM
  if (!locationErrorOdometerStartTime8K && isFar) {
    positionLoss.locationErrorOdometerStartTime8K = now
    positionLoss.locationErrorTime = now
  }
  const isReported = positionLoss.locationErrorReport >= todayMidnight()
  if (lostToday(now) > MOST_LOST && !isReported) report(now)
}

function lostToday(now: number): number {
  const { locationErrorOdometerStartTime8K, locationErrorOdometerCumulativeTime } = positionLoss
  // After the phone's clock was set back, `now` may be earlier than the loss.
  const running = locationErrorOdometerStartTime8K ? Math.max(0, now - locationErrorOdometerStartTime8K) : 0
  return locationErrorOdometerCumulativeTime + running
}

function report(now: number): void {
  positionLoss.locationErrorReport = now
  tellOfLoss()
  void addSeqEvent(malfunctionEvent('L'))
}

function tellOfLoss(): void {
  const freq = malfunctions.eldEventReportFrequency
  void saveEldEvent('System is not able to determine positioning', { eventCode: 'L', freq })
}

function endLoss(now: number): void {
  Object.assign(positionLoss, {
    locationErrorOdometerCumulativeTime: lostToday(now),
    locationErrorOdometer: 0,
    locationErrorOdometerStartTime: 0,
    locationErrorOdometerStartTime8K: 0,
    locationErrorTime: 0,
  })
}
