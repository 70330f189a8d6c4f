import { getAuthority, setAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, isMoveRow, type Span } from '../../elog/rows/dayRows.ts'
import { runsOf, spanOf } from '../duties.ts'
import type { ExemptRange } from '../exemptions/agricultureRanges.ts'
import { airMilesTo, withoutNotes } from './noteText.ts'

const NOTE = /\|Agriculture Exemption[^|]*\|/g
const hasNote = ({ reason }: DayRow) => reason.includes('Agriculture Exemption')

const MOST_AIR_MILES = 150

/** Whether the driver has marked the duty as exempt himself. The app leaves such a duty alone. */
export const isExemptByHand = ({ authority }: DayRow) => getAuthority(authority).manAgExempt !== ''

/** Cuts the day's duties where an exempt range begins or ends. Each piece gets the note of the range in which it begins. */
export const withAgricultureNotes = (rows: DayRow[], ranges: ExemptRange[]): DayRow[] =>
  cutAtEdges(rows, ranges).map((row) => (isDutyRow(row) && !isExemptByHand(row) ? noted(row, ranges) : row))

/** A special move, as a yard move, is cut together with the duty over which it lies. */
function cutAtEdges(rows: DayRow[], ranges: ExemptRange[]): DayRow[] {
  const edges = [...new Set(ranges.flatMap(({ startExempt, endExempt }) => [startExempt, endExempt]))]
  return rows.flatMap((row) => {
    const duty = rows.find((other) => isDutyRow(other) && other.starttime === row.starttime)
    if (!duty || isExemptByHand(duty) || !(isDutyRow(row) || isMoveRow(row))) return [row]
    const inner = edges.filter((edge) => row.starttime < edge && edge < row.endtime).sort((a, b) => a - b)
    const ends = [...inner, row.endtime]
    return ends.map((endtime, index) =>
      index === 0
        ? { ...row, endtime }
        : { ...row, rowid: undefined, forceoff: 0, starttime: ends[index - 1], endtime },
    )
  })
}

function noted(row: DayRow, ranges: ExemptRange[]): DayRow {
  const range = ranges.find(
    ({ startExempt, endExempt }) => startExempt <= row.starttime && row.starttime < endExempt,
  )
  if (range && hasNote(row) && row.reason.includes(` ${range.name}`)) return row
  if (!range && !hasNote(row)) return row

  const driversReason = withoutNotes(row.reason, NOTE)
  if (!range)
    return { ...row, reason: driversReason, authority: setAuthority(row.authority, { jobid: '', dist: '' }) }
  const { name, jobId, jobLat, jobLon = 0 } = range
  const dist = jobLat ? Math.min(MOST_AIR_MILES, airMilesTo(jobLat, jobLon, row)) : 0
  const place = jobLat ? `, ${dist} Air Miles` : ''
  return {
    ...row,
    reason: `|Agriculture Exemption 395.1(k) - ${name}${place}| ${driversReason}`,
    authority: setAuthority(row.authority, { jobid: jobId, dist }),
  }
}

/** The stretches of duties with the exemption note. Duties that follow each other make one stretch. */
export const notedSpans = (duties: DayRow[]): Span[] => runsOf(duties, hasNote).map(spanOf)
