// Takes in the VIN, rpm and odometer that an engine tells.
import { convertOdometerToCountry } from '../../config/facts/measures.ts'
import { getAssetOVinDVinFromID } from '../../config/lookups/assets.ts'
import { correctLastMiles, isBelieved, leftWith, wayBetween } from '../../config/lookups/odometerReadings.ts'
import { doesEngineCount, followEngine, type Reckoned } from '../../config/lookups/routeOdometers.ts'
import { noteSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { KM_CONV } from '../../core/text/units.ts'
import { dayDelta, logDays, roundLastMin, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { changeDay } from '../../elog/changeDay.ts'
import { dutyAt, planTo, tellsTime } from '../../elog/rows/dayRows.ts'
import { aboard } from '../../location/aboard.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { handedIn } from '../../location/track/keepPosition.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { recordOdometer } from '../engineRows.ts'
import { routeSaveWished, sleepNoticed } from '../wishes.ts'
import { show } from './shownValues.ts'

const state = record(() => ({ hasToldVin: false }))

/** A VIN with a "-" before it comes from the carrier's list, not from the engine. */
const VIN = /^-?[A-Za-z0-9]{17}$/

/** Call it when a link opens: it may lead to another truck. */
export function forgetToldVin(): void {
  state.hasToldVin = false
}

/** An engine leaves its VIN out now and then. The VIN in the carrier's list counts only until the engine has told one itself. */
export function storeVinAscii(text: string): void {
  const isOwn = text !== '' && !text.startsWith('-')
  if (!isOwn && state.hasToldVin) return
  const vin = isOwn ? text : getAssetOVinDVinFromID(routeData.routeTractorID)
  if (!VIN.test(vin)) return
  state.hasToldVin = isOwn
  if (vin === obdData.lastVIN) return

  addToLog(`New VIN = ${vin}, Last VIN = ${obdData.lastVIN}`)
  obdData.lastVIN = vin
  routeSaveWished.emit()
  obdData.lastTruckDistance = 0
}

export function storeRpmAscii(rpm: number): void {
  obdData.lastTruckRpm = rpm
  show('cRpm', obdData.lastTruckRpm)
}

export function storeOdometerAscii(km: number): void {
  dashboard.rawOdometer = km
  // Whole km, as `engineReading` takes them from stored records: otherwise the odometer of a standing truck would run back by a mile.
  const miles = Math.round(Math.trunc(km) / KM_CONV)
  show('cOdometer', convertOdometerToCountry(miles + dashboard.dashBoardOffset - dashboard.engineOffset), km)
  obdData.odometerBroadcasting = true
  obdData.lastTruckDistanceTimeStamp = Date.now()
  obdData.lastTruckDistance = miles
  noteSettings({ LAST_TRUCK_DISTANCE: miles })
  tellRoute(miles)
}

export function tellRoute(miles: number): void {
  const reckoned = followEngine(miles, { isApart: !aboard(), place: handedIn.lastTabletPosition })
  if (doesEngineCount()) recordOdometer(miles)
  if (!reckoned) return
  // The day may begin with another odometer now. It is stored at once: after a restart, or on another phone, nobody could find it out again.
  routeSaveWished.emit()
  // If the phone falls asleep now, what follows counts from this odometer, too.
  sleepNoticed.emit()
  const corrected = (rows: ElogRow[]) => planTo(rows, readBack(rows, { ...reckoned, miles }))
  void changeDay(todayMidnight(), corrected)
  if (reckoned.least && reckoned.begin < reckoned.counted) correctPastDays(Math.max(reckoned.least, miles))
}

/** On an earlier day, too, the truck can't have stood higher than its engine has told since: the phone has counted on as the driver rode home. */
function correctPastDays(miles: number): void {
  const truck = routeData.routeTractorID
  let stood = 0
  for (const day of logDays(twoWeeksAgo(), dayDelta(todayMidnight(), -1))) {
    const left = leftWith(truck, day)
    // On his days off the log has the odometer with which he left it.
    stood = left ?? stood
    if (stood <= miles || !isBelieved(miles, stood)) continue
    const isAbove = ({ assetid, odometer }: ElogRow) =>
      assetid === truck && Number(odometer) > miles && Number(odometer) <= stood
    const lowered = (row: ElogRow) => (isAbove(row) ? { ...row, odometer: miles } : row)
    void changeDay(day, (rows) => planTo(rows, rows.map(lowered)), { evenCertified: true })
    if (left) correctLastMiles(truck, day, miles)
  }
}

/**
 * The log's odometers, reckoned back from where the engine says that the truck stands. What the phone has counted beyond that was another car's way: the
 * last one on which the driver didn't drive by his log.
 */
function readBack(rows: ElogRow[], reckoned: Reckoned & { miles: number }): ElogRow[] {
  const { counted, begin, least, miles } = reckoned
  const since = reckoned.isUnheard ? endOfGap(rows, reckoned.since) : reckoned.since
  const minute = roundLastMin(Date.now())
  // The first word of an engine may differ from the dashboard.
  let [next, stood, elsewhere] = [counted, begin, least && Math.max(0, wayBetween(begin, counted))]
  return rows.toReversed().map((row) => {
    const { starttime, assetid, odometer } = row
    // A row without an odometer, as that of a violation, stays so. One that was written after the engine had told has its odometer.
    const isRead = !odometer || (odometer === miles && starttime >= minute)
    if (isRead || assetid !== routeData.routeTractorID || starttime <= since) return row
    const way = wayBetween(odometer, next)
    const rode = dutyAt(rows, starttime)?.status === DRIVING ? 0 : Math.max(0, Math.min(way, elsewhere))
    next = odometer
    stood -= way - rode
    elsewhere -= rode
    return { ...row, odometer: Math.max(least, stood) }
  })
}

/** When the truck was back from a way that the log lacks: at the end of the duty in which its driver was carried farthest. */
function endOfGap(rows: ElogRow[], since: number): number {
  const duties = rows.filter(tellsTime)
  const placeOf = ({ lat, lon }: Pick<ElogRow, 'lat' | 'lon'>) => ({ lat: Number(lat), lon: Number(lon) })
  const way = (row: ElogRow) =>
    Math.round(milesApart(placeOf(row), placeOf(duties[duties.indexOf(row) + 1] ?? lastPosition)))
  const stood = duties.filter(({ status, endtime }) => status !== DRIVING && endtime > since)
  const farthest = stood.toSorted((one, other) => way(other) - way(one))[0]
  return farthest ? farthest.endtime - 1 : Date.now()
}
