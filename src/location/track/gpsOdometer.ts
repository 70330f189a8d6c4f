// The phone's position service has an odometer of its own. The app sets it, and the service counts on by its positions.
import { openSilences } from '../../config/facts/silences.ts'
import { engineOf, isBelieved, isSameCount, odometersOf } from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import { phone } from '../../platform/phone.ts'
import { isParked } from '../../records/engine/motion.ts'
import { duty } from '../../records/log/duty.ts'
import { type ElogRow, ON_DUTY } from '../../records/log/elogRow.ts'
import { BY_NOBODY, getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { aboard } from '../aboard.ts'
import { phoneMotion } from '../motionSpeed.ts'

export const gpsOdometer = record(() => ({
  /** The truck whose odometer the service counts; 0 if it was told none. */
  countsForTruck: 0,
  /** To how many miles it had counted when the phone stood last, at work. */
  stood: 0,
}))

/** Sets the service's odometer to the route's. Call it when the route gets another truck. */
export const setGpsOdometer = () => tellGpsOdometer(getCurrentOdometer() ?? 0, 'setGpsOdometer')

/**
 * The driver has read the dashboard of the route's truck. Where no engine has told its odometer, nobody else knows how far others have driven it. If
 * he hasn't driven it today yet, his day there begins with that. An engine may count otherwise than its dashboard.
 */
export function readDashboard(miles: number): void {
  const { routeTractorID: truck } = routeData
  const { first, last } = odometersOf(truck)
  const begin = first === last ? miles : first
  const isKnown = engineOf(truck) || miles < last
  if (isKnown || !isBelieved(miles, last) || !isSameCount(begin, miles)) return
  setOdometers({ routeODStart: begin, routeODEnd: miles })
  const isOld = ({ assetid, odometer }: ElogRow) => begin === miles && assetid === truck && odometer === last
  const corrected = (row: ElogRow) => (isOld(row) ? { ...row, odometer: miles } : row)
  void changeDay(todayMidnight(), (rows) => planTo(rows, rows.map(corrected)))
  void tellGpsOdometer(miles, 'readDashboard')
}

/**
 * The service stores its odometer more often than the app stores the route. Call it when the app is started again, before the log goes on:
 * a killed app may lack the last miles. If the service lacks some, it counts them again with its first position.
 */
export async function recallGpsOdometer(): Promise<void> {
  const service = await phone.backgroundPosition?.state()
  if (!service || !routeData.routeTractorID) return
  if (milesIn(service.odometerMeters) > (getCurrentOdometer() ?? 0))
    takeGpsOdometer(service.odometerMeters, aboard())
}

const milesIn = (meters: number) => Math.round(meters / (KM_CONV * 1000))

/**
 * The service's odometer has come: it becomes the route's, unless the phone rode in another car or the truck's engine tells one. While he is at work,
 * and may have left it, the service counts on until a drive begins.
 */
export function takeGpsOdometer(meters: number, isAboard: boolean): void {
  const miles = milesIn(meters)
  const known = getCurrentOdometer() ?? 0
  const isOwn = [0, routeData.routeTractorID].includes(gpsOdometer.countsForTruck)
  const counts = isOwn && isAboard && !doesEngineCount() && miles > known && isSameCount(miles, known)
  // The service still counts from an older odometer, or beside the engine.
  if (!counts) return void ((miles !== known || !isOwn) && setGpsOdometer())
  if (isSeated()) countTo(miles)
  else if (phoneMotion(Date.now() - MINUTE) !== 'moves') gpsOdometer.stood = miles
}

/**
 * The driver is in his truck. Call it before a drive begins, too: what the phone has counted until it stood isn't this drive's, as it may have slept.
 */
export function countUntilStood(): void {
  if (gpsOdometer.stood > (getCurrentOdometer() ?? 0)) countTo(gpsOdometer.stood)
}

/** Who drove when the phone fell silent, and hasn't told yet what he did since, has come here in his truck. */
const isSeated = () =>
  !isParked() &&
  (duty.currentDuty !== ON_DUTY ||
    routeData.seatSaidBy !== BY_NOBODY ||
    openSilences().some(({ hasDriven }) => hasDriven))

/** Sets the service's odometer. False if it failed: the service may count on from an older one. */
export async function tellGpsOdometer(miles: number, operation: string): Promise<boolean> {
  if (!phone.backgroundPosition) return false
  const truck = routeData.routeTractorID
  try {
    await phone.backgroundPosition.setOdometer(miles * KM_CONV * 1000)
    Object.assign(gpsOdometer, { countsForTruck: truck, stood: 0 })
    return true
  } catch {
    deviceLog(
      `${operation}: Set odometer failed to fetch current location.  Odometer was successfully applied though`,
    )
    return false
  }
}
