/*
 * Brings the hourly rows of a log in line with its driving. Stray rows are dropped first; then
 * each hour without a row gets one, placed by the nearest usable engine record, else by the track,
 * else by the driving row. The new rows stand at the end of the result, not in order of time.
 */
import { HOUR, KM_CONV } from '../core/text/units.ts'
import { setAuthority } from '../elog/rows/authority.ts'
import type { DayRow } from '../elog/rows/dayRows.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { INTERMEDIATE_LOG } from '../records/log/elogRow.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'
import { engineReading } from '../records/rows/engine/periodic.ts'
import { isDriving } from './duties.ts'
import { type EngineRecord, NEAR_HOUR } from './rules/rules.ts'
import { nearestPoint } from './track.ts'

/** Adds a row at each whole hour of driving, and takes out those at which nobody drives any more. Without engine records none is added. */
export function withHourlyRows(rows: DayRow[], track: GpsPoint[], records?: EngineRecord[]): DayRow[] {
  const driving = rows.filter(isDriving)
  // The end is exclusive: after driving from 10:00 to 12:00, a row at 12:00 is stray.
  const isStray = (row: DayRow) =>
    row.status === INTERMEDIATE_LOG &&
    !driving.some((duty) => duty.starttime <= row.starttime && row.starttime < duty.endtime)
  const kept = rows.filter((row) => !isStray(row))
  // Undefined means that the records aren't known yet; an empty list goes on and falls back to the
  // track.
  if (!records) return kept

  const present = kept.filter(({ status }) => status === INTERMEDIATE_LOG).map(({ starttime }) => starttime)
  const missing = driving.flatMap((duty) =>
    hoursWithin(duty)
      .filter((hour) => !present.includes(hour))
      .map((hour) =>
        hourlyRow(duty, hour, readingAt(duty, hour, records) ?? placeAt(hour, track) ?? placeOf(duty)),
      ),
  )
  return [...kept, ...missing]
}

/**
 * The hours strictly between start and end. From 10:00 to 12:00, `first` is 11 and the count 12 -
 * 11 = 1; from 10:30 to 11:00 it is 0.
 */
function hoursWithin({ starttime, endtime }: DayRow): number[] {
  const first = Math.floor(starttime / HOUR) + 1
  const count = Math.max(0, Math.ceil(endtime / HOUR) - first)
  return Array.from({ length: count }, (_, index) => (first + index) * HOUR)
}

type Reading = { lat: string | null; lon: string | null; odometer?: number; engineHours?: number }

function hourlyRow(duty: DayRow, hour: number, { lat, lon, odometer = 0, engineHours = 0 }: Reading) {
  return newRow({
    status: INTERMEDIATE_LOG,
    starttime: hour,
    endtime: hour,
    odometer,
    lat,
    lon,
    assetid: duty.assetid,
    authority: setAuthority(duty.authority, { engineHours, direction: '' }),
  })
}

/**
 * Without the odometer, which `hourlyRow` then sets to 0: the duty's own reading doesn't belong to
 * this hour.
 */
const placeOf = ({ lat, lon }: DayRow): Reading => ({ lat, lon })

/** From the record of the same truck that is nearest to the hour and has a position. Of two equally near ones the earlier counts. */
function readingAt({ assetid }: DayRow, hour: number, records: EngineRecord[]): Reading | undefined {
  const distanceTo = ({ transtime }: EngineRecord) => Math.abs(transtime - hour)
  // The sort is stable, so of two equally near records the one that stands first in `records`
  // wins. That is the earlier one as long as the list is in order of time.
  const near = records
    .filter((record) => record.assetid === assetid && distanceTo(record) < NEAR_HOUR)
    .sort((a, b) => distanceTo(a) - distanceTo(b))
  return near.map(placedReading).find((reading) => reading !== undefined)
}

function placedReading(record: EngineRecord): Reading | undefined {
  const { km, engineHours, lat, lon } = engineReading(record)
  // Negated as a whole so that NaN is refused, too; `Math.abs(lat) > 90` would let it through.
  if (!(Math.abs(lat) <= 90 && Math.abs(lon) <= 180)) return undefined
  // An unreadable distance gives NaN, which becomes 0.
  const odometer = Math.round(km / KM_CONV) || 0
  return { lat: String(lat), lon: String(lon), odometer, engineHours: engineHours || 0 }
}

function placeAt(hour: number, track: GpsPoint[]): Reading | undefined {
  const point = nearestPoint(track, hour)
  return point && Math.abs(point.ts - hour) < NEAR_HOUR
    ? { lat: String(point.lat), lon: String(point.lon) }
    : undefined
}
