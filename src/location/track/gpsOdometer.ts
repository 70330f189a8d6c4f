// The truck's odometer while no engine tells it: how far it has come from where it was last known to stand, by the phone's own positions.
import { openSilences } from '../../config/facts/silences.ts'
import { odometersOf, type Stand } from '../../config/lookups/odometerReadings.ts'
import { countTo, doesEngineCount, setOdometers } from '../../config/lookups/routeOdometers.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { planTo } from '../../elog/rows/dayRows.ts'
import { phone } from '../../platform/phone.ts'
import { duty, NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, type ElogRow, ON_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { BY_NOBODY, getCurrentOdometer, isTeamToday, routeData } from '../../records/route/routeData.ts'
import { phoneMotion } from '../motionSpeed.ts'
import { milesApart } from '../stops/geofences.ts'

type Place = { lat: number; lon: number }

/** Where the phone has stood since the last drive. The driver may have left his truck, which still stands where he halted. */
const halt = record<{ place?: Place }>(() => ({}))

/**
 * Takes a position of the phone. What that rides outside of the truck isn't counted. The position service has an odometer of its own, which counts on
 * in any car: it is told the truck's again.
 */
export function takeGpsOdometer(fix: Place & { odometerMeters?: number }, isAboard: boolean): void {
  const place = { lat: fix.lat, lon: fix.lon }
  if (doesEngineCount()) halt.place = undefined
  else if (isAboard && (isSeated() || !odometersOf(routeData.routeTractorID).place)) comeTo(place)
  else if (phoneMotion(Date.now() - MINUTE) !== 'moves') halt.place = place
  const miles = getCurrentOdometer() ?? 0
  const { odometerMeters = miles * KM_CONV * 1000 } = fix
  if (Math.abs(odometerMeters / KM_CONV / 1000 - miles) > 1) void setGpsOdometer()
}

/**
 * The driver is in his truck. Call it before a drive begins, too: the way to where the phone stood last isn't this drive's, as it may have slept.
 */
export function countUntilStood({ isAsleep = false } = {}): void {
  if (!halt.place || doesEngineCount()) return
  // Who says at home that he sleeps is in their truck by his log.
  if (isAsleep) setOdometers({}, undefined, { ...halt.place, miles: getCurrentOdometer() ?? 0 })
  comeTo(halt.place)
}

/** The driver has come here in his truck with another phone: the log tells only where that drive began. */
export function countFrom({ lat, lon, miles }: Stand): void {
  if (!lat || doesEngineCount()) return
  setOdometers({}, undefined, { lat, lon, miles })
  if (lastPosition.lat) comeTo(lastPosition)
}

/** In miles. After a restart, the route's odometer is some minutes older than the truck's last known place. */
const MILES_LOST = 5

/** In miles. 0 says that nobody knows a truck's odometer: who counts on from there would lose his first drive. */
const FIRST = 1

/** The phone has come here from where it counted last. The truck's odometer may have told a part of that way since. */
function comeTo(place: Place): void {
  const known = getCurrentOdometer() ?? 0
  const last = odometersOf(routeData.routeTractorID).place
  // A colleague who has driven it with this phone has a count of his own.
  const from = last && last.miles < known + MILES_LOST ? last : { ...place, miles: known }
  const way = milesApart(from, place)
  const miles = Math.max(from.miles + way, known - 0.5, way > 0 ? FIRST : 0)
  const stand = { lat: place.lat, lon: place.lon, miles }
  if (Math.round(miles) > known) countTo(Math.round(miles), stand)
  else setOdometers({}, undefined, stand)
  if (halt.place) tellSinceHalt(known, place)
  halt.place = undefined
}

/**
 * What the driver has done since the truck halted here gets its odometer, too. A duty that goes on at midnight may have begun elsewhere. `since`: when
 * he set off, if his log has that drive.
 */
export function tellSinceHalt(known: number, place: Place, since = todayMidnight()): void {
  const [today, { routeTractorID: truck, routeODEnd: odometer }] = [todayMidnight(), routeData]
  const isHere = ({ lat, lon }: ElogRow) => milesApart({ lat: Number(lat), lon: Number(lon) }, place) < 1
  const isOld = (row: ElogRow) => row.assetid === truck && row.odometer === known && row.starttime > since
  const told = (row: ElogRow) => (isOld(row) && isHere(row) ? { ...row, odometer } : row)
  void changeDay(today, (rows) => planTo(rows, rows.map(told)))
}

/**
 * At work, and as Sleeper without a co-driver, his phone may be elsewhere. Who drove when it fell silent, and hasn't told yet what he did since, has come
 * here in his truck.
 */
const isSeated = () =>
  duty.currentDuty === DRIVING ||
  (duty.currentDuty !== ON_DUTY && (duty.moveType !== NO_MOVE || isTeamToday())) ||
  routeData.seatSaidBy !== BY_NOBODY ||
  openSilences().some(({ hasDriven }) => hasDriven)

/** Sets the service's odometer to the route's. */
export const setGpsOdometer = () => tellGpsOdometer(getCurrentOdometer() ?? 0, 'setGpsOdometer')

/** Sets the service's odometer. False if it failed. */
export async function tellGpsOdometer(miles: number, operation: string): Promise<boolean> {
  if (!phone.backgroundPosition) return false
  try {
    await phone.backgroundPosition.setOdometer(miles * KM_CONV * 1000)
    return true
  } catch {
    deviceLog(
      `${operation}: Set odometer failed to fetch current location.  Odometer was successfully applied though`,
    )
    return false
  }
}
