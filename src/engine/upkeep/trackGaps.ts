// Fills gaps in the phone's track with positions that the engine device has recorded.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { saveGisPt, type TrackPosition } from '../../location/track/savePosition.ts'
import { DRIVING, ON_DUTY, PERSONAL_CONVEYANCE, SLEEPER } from '../../records/log/elogRow.ts'
import { type Reading, readingOf, type StoredReading } from './readings.ts'

const APART = 2 * MINUTE
const MPH_TO_MPS = 0.44704
export const STORED_BY_DEVICE = 'P'

/** Off duty, the driver has gone home, and somebody else may have driven his truck, unless he has taken it himself. */
const IS_HIS = `EXISTS (
  SELECT 1 FROM elog WHERE peopleid = periodic.peopleid AND starttime <= transtime AND transtime < endtime
  AND status IN (${[SLEEPER, DRIVING, ON_DUTY, PERSONAL_CONVEYANCE]})
)`

const TRACK = 'FROM gpslog WHERE peopleid = ?1'
const textOf = (time: string) => `CAST(${time} AS TEXT)`

/** What the device has recorded in the gaps of the driver's track, oldest first. */
const IN_GAPS = `SELECT transtime, assetid, iosixstr FROM periodic WHERE peopleid = ?1
  AND transtime BETWEEN (SELECT CAST(min(timestamp) AS INTEGER) ${TRACK}) AND (SELECT CAST(max(timestamp) AS INTEGER) ${TRACK})
  AND NOT EXISTS (
    SELECT 1 ${TRACK} AND timestamp BETWEEN ${textOf(`transtime - ${APART}`)} AND ${textOf(`transtime + ${APART}`)}
  ) AND ${IS_HIS} ORDER BY transtime`

export async function mergePeriodicToGPS(): Promise<void> {
  const driver = getPeopleID()
  let latest = 0
  for (const row of await db.read<StoredReading>(IN_GAPS, [driver])) {
    const reading = readingOf(row)
    if (reading.at - latest <= APART || !reading.lat) continue
    // Another driver has signed in meanwhile, and would get the position into his track.
    if (driver !== getPeopleID()) return
    await saveGisPt(positionOf(reading))
    latest = reading.at
  }
  await getPtsForDate(todayMidnight(), { force: true })
}

const positionOf = ({ at, lat, lon, kmh, course, assetid }: Reading): TrackPosition => ({
  at,
  lat,
  lon,
  source: STORED_BY_DEVICE,
  accuracyMeters: 0,
  speedMetersPerSecond: Math.trunc((kmh / KM_CONV) * MPH_TO_MPS),
  headingDegrees: Math.trunc(course),
  assetid,
})
