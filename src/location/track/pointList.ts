import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { pointAt } from '../../hos/track.ts'
import { type GpsPoint, gpsList, setGpsPoints } from '../../records/route/gpsList.ts'
import { pickPoints, pointOf, type StoredPosition } from './trackPoints.ts'

let lastLoadGPS = 0
let loadedFor: number | undefined
let rebuilding: { driver: number; ended: Promise<void> } | undefined

/**
 * The driver's whole track, not that of one day. It is read anew from the database if it is old or empty, or with `force`. Then it has a
 * point at the beginning of `day`, too.
 */
export async function getPtsForDate(day: number, { force = false } = {}): Promise<GpsPoint[]> {
  const driver = getPeopleID()
  if (driver <= 0) return gpsList.points
  const isFresh = timeSince(lastLoadGPS) < configNumber('MINUTES_BETWEEN_GPS_LOAD') * MINUTE
  if (!force && isFresh && gpsList.points.length > 0) return gpsList.points

  // With `force`, the caller has just stored something that a rebuild under way may have missed.
  if (rebuilding && (force || rebuilding.driver !== driver)) await rebuilding.ended
  rebuilding ??= {
    driver: getPeopleID(),
    ended: rebuild(day).finally(() => {
      rebuilding = undefined
    }),
  }
  await rebuilding.ended
  return gpsList.points
}

/** As `getPtsForDate`, but undefined if the track can't be read. For callers that must not take it for an empty one. */
export async function readTrack(day: number): Promise<GpsPoint[] | undefined> {
  const points = await getPtsForDate(day)
  return loadedFor === getPeopleID() ? points : undefined
}

/** After so many points, the screen gets its turn: to find the country of each takes time. */
const SLICE = 500

async function rebuild(day: number): Promise<void> {
  const startedAt = Date.now()
  const driver = getPeopleID()
  const rows = await storedTrack(driver)
  if (!rows) return

  const picked = pickPoints(rows, day, configNumber('MINUTES_BETWEEN_GPS_CALC'))
  const points = picked.slice(0, SLICE).map(pointOf)
  while (points.length < picked.length) {
    await wait(0)
    points.push(...picked.slice(points.length, points.length + SLICE).map(pointOf))
  }
  if (driver !== getPeopleID()) return

  lastLoadGPS = startedAt
  loadedFor = driver
  // The latest may not be stored yet.
  const latest = points.at(-1)?.ts ?? 0
  const since = gpsList.points.filter(({ ts }) => ts > latest)
  setGpsPoints([...points, ...since])
}

async function storedTrack(driver: number): Promise<StoredPosition[] | undefined> {
  const size = configNumber('GPS_LOAD_REC_BATCH_SIZE')
  const rows: StoredPosition[] = []
  let batch: StoredPosition[] = []
  do {
    const tried = await db.tryRead<StoredPosition>(
      `SELECT timestamp, lat, lon, src, accuracy, speed, bearing FROM gpslog
       WHERE peopleid = ? AND timestamp > ? ORDER BY timestamp LIMIT ?`,
      [driver, rows.at(-1)?.timestamp ?? '', size],
    )
    if (!tried.ok) return undefined
    batch = tried.value
    rows.push(...batch)
  } while (batch.length === size && size > 0)
  return rows
}

export const getCountryForTime = (time: number) => pointAt(gpsList.points, time)?.country ?? 'None'
