import { distance } from '../../core/geometry.ts'
import { MINUTE, MPS_TO_MPH } from '../../core/text/units.ts'
import { dayDelta, setToMidnightTz } from '../../core/time/clock.ts'
import { getCountry } from '../../places/outlines.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { GpslogRow } from '../../records/rows/places/gpslog.ts'

export type StoredPosition = Pick<
  GpslogRow,
  'timestamp' | 'lat' | 'lon' | 'src' | 'accuracy' | 'speed' | 'bearing'
>

/** A stored position. `ts`: its own time, or a later midnight at which the truck was still there. */
export type Picked = { ts: number; row: StoredPosition }

const timeOf = (row: StoredPosition) => Number(row.timestamp)

/**
 * Picks the points of a track from the driver's stored positions, oldest first: one every few minutes, the last one before a silence, the latest, and
 * one at each midnight that the truck spent in one place. `day` begins with the last position before it.
 */
export function pickPoints(
  stored: StoredPosition[],
  day: number,
  minutesApart: number,
  now = Date.now(),
): Picked[] {
  const rows = stored.filter((row) => timeOf(row) < now)
  if (rows.length === 0) return []
  const first = { ts: setToMidnightTz(timeOf(rows[0])), row: rows[0] }
  const carried = [rows.findLast((row) => timeOf(row) < day), standing(rows[rows.length - 1])]
    .filter((row) => row !== undefined)
    .map((row) => ({ ts: dayDelta(timeOf(row), 1), row }))
    .filter(({ ts }) => ts < now)

  const picked: Picked[] = []
  let nextDay = dayDelta(timeOf(rows[0]), 1)
  for (const [index, row] of rows.entries()) {
    const ts = timeOf(row)
    if (ts >= nextDay) {
      if (isSamePlace(rows[index - 1], row)) picked.push({ ts: setToMidnightTz(ts), row })
      nextDay = dayDelta(ts, 1)
    }
    const next = rows[index + 1] ? timeOf(rows[index + 1]) : Number.POSITIVE_INFINITY
    if (Math.max(ts - (picked.at(-1)?.ts ?? 0), next - ts) > minutesApart * MINUTE) picked.push({ ts, row })
  }
  const points = [first, ...carried, ...picked].sort((a, b) => a.ts - b.ts)
  return points.filter(({ ts }, index) => ts !== points[index - 1]?.ts)
}

const standing = (row: StoredPosition) => ({ ...row, speed: '0', accuracy: '0', bearing: '0' })

const isSamePlace = (a: StoredPosition, b: StoredPosition) => distance(a.lat, a.lon, b.lat, b.lon, 'M') < 1

const whole = (value: unknown) => Math.trunc(Number(value)) || 0

type Position = Pick<GpslogRow, 'lat' | 'lon' | 'src'> & Record<'speed' | 'accuracy' | 'bearing', unknown>

export function pointOf({ ts, row }: { ts: number; row: Position }): GpsPoint {
  const { lat, lon, src, speed, accuracy, bearing } = row
  const country = getCountry(lat, lon)
  return {
    ts,
    lat,
    lon,
    speed: Math.trunc(whole(speed) * MPS_TO_MPH),
    accuracy: whole(accuracy),
    bearing: whole(bearing),
    src,
    country,
    state: country === 'None' ? 'None' : 'All',
  }
}
