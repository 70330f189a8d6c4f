import { type DayRow, isViolationRow } from '../elog/rows/dayRows.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { US_VIOLATION } from '../records/log/elogRow.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'
import type { Finding } from './findings.ts'
import type { Moment } from './rules/rules.ts'
import { nearestPoint } from './track.ts'

/** Names a breach by its rule and its start. Its end, and the hours in its text, change while it goes on. */
const breachOf = (status: number, start: number, desc: string | null) =>
  `${status} ${start} ${desc?.split(' at ')[0]}`
export const breachOfFinding = ({ country, startViolation, desc }: Finding) =>
  breachOf(US_VIOLATION + country, startViolation, desc)
export const breachOfRow = (row: DayRow) => breachOf(row.status, row.starttime, row.violation)

/** A violation that goes on keeps its row, and the note that the driver wrote on it. */
export function withViolations(
  rows: DayRow[],
  findings: Finding[],
  track: GpsPoint[],
  now: Moment,
): DayRow[] {
  const stored = new Map(rows.filter(isViolationRow).map((row) => [breachOfRow(row), row]))
  const found = new Map(
    findings.map((finding) => {
      const { endViolation, desc } = finding
      const breach = breachOfFinding(finding)
      const row = stored.get(breach) ?? newViolation(finding, rows, track, now)
      return [breach, { ...row, endtime: endViolation, violation: desc }]
    }),
  )
  return [...rows.filter((row) => !isViolationRow(row)), ...found.values()]
}

function newViolation(finding: Finding, rows: DayRow[], track: GpsPoint[], now: Moment): DayRow {
  const { startViolation: starttime, endViolation: endtime, country } = finding
  const point = nearestPoint(track, starttime)
  const { lat, lon } = point
    ? { lat: String(point.lat), lon: String(point.lon) }
    : rows.findLast((row) => row.starttime <= starttime)!
  const { state, odometer, tractor: assetid } = now
  return newRow({
    status: US_VIOLATION + country,
    starttime,
    endtime,
    lat,
    lon,
    city: '',
    state,
    odometer,
    assetid,
  })
}
