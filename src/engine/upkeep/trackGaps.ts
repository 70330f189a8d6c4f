// Fills gaps in the phone's track with positions that the engine device has recorded.
import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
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

export async function mergePeriodicToGPS(): Promise<void> {
  const driver = getPeopleID()
  const track = await trackTimes(driver)
  if (!track) return
  if (track.length > 1) await fillGaps(driver, track)
  await getPtsForDate(todayMidnight(), { force: true })
}

const blockSize = () => configNumber('GPS_LOAD_REC_BATCH_SIZE')

/** The times of the stored track, at least two minutes apart. Undefined if it can't be read. */
async function trackTimes(driver: number): Promise<number[] | undefined> {
  const times: number[] = []
  const now = Date.now()
  let after = ''
  while (true) {
    const block = await db.tryRead<{ timestamp: string }>(
      'SELECT timestamp FROM gpslog WHERE peopleid = ? AND timestamp > ? ORDER BY timestamp LIMIT ?',
      [driver, after, blockSize()],
    )
    if (!block.ok) return undefined
    if (block.value.length === 0) return times
    for (const { timestamp } of block.value) {
      const time = Number(timestamp)
      if (time < now && time - (times.at(-1) ?? 0) > APART) times.push(time)
      after = timestamp
    }
  }
}

/** Off duty, the driver has gone home, and somebody else may have driven his truck, unless he has taken it himself. */
const IS_HIS = `EXISTS (
  SELECT 1 FROM elog WHERE peopleid = periodic.peopleid AND starttime <= transtime AND transtime < endtime
  AND status IN (${[SLEEPER, DRIVING, ON_DUTY, PERSONAL_CONVEYANCE]})
)`

async function fillGaps(driver: number, track: number[]): Promise<void> {
  let after = track[0]
  let next = 1
  let latest = track[0]
  while (true) {
    const block = await db.read<StoredReading>(
      `SELECT transtime, assetid, iosixstr FROM periodic
       WHERE peopleid = ? AND transtime > ? AND transtime < ? AND ${IS_HIS} ORDER BY transtime LIMIT ?`,
      [driver, after, track[track.length - 1], blockSize()],
    )
    if (block.length === 0) return
    for (const row of block) {
      after = row.transtime
      while (track[next] <= after) latest = track[next++]
      if (after - latest <= APART || track[next] - after <= APART) continue
      const reading = readingOf(row)
      if (!reading.lat || !reading.lon) continue
      // Another driver has signed in meanwhile, and would get the position into his track.
      if (driver !== getPeopleID()) return
      await saveGisPt(positionOf(reading))
      latest = after
    }
  }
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
