import { MINUTE } from '../../core/text/units.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import {
  besides,
  type DayPlan,
  type DayRow,
  isDutyRow,
  isMoveRow,
  overlap,
  planTo,
} from '../../elog/rows/dayRows.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { BY_DRIVER, CERTIFIED, DRIVING, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'

/**
 * Joins the server's copy to a day that the phone kept while the driver may have gone on elsewhere. The server's word
 * counts for the time that it tells, but not against driving and entries of the driver's that it hasn't heard of yet.
 * Driving is lost on neither side.
 */
export function planRejoin(rows: ElogRow[], copy: NewElogRow[]): DayPlan {
  const own = rows.filter(isDutyRow)
  const told = copy.filter(isDutyRow)
  const isWaiting = rows.some(({ uploaded }) => uploaded === 0)
  const unheardOf = own.filter((row) => row.uploaded === 0 && isDriversOwn(row))
  const standing = untilHandover(unheardOf, told)
  const news = told
    .flatMap((row) => besides(row, ofStatus(own, row.status)))
    .filter((row) => !isWaiting || !isToldAhead(row, told) || besides(row, own).length > 0)

  const tellsAll = own.every((row) => besides(row, told).length === 0)
  const isUndisputed = !news.some((row) => standing.some((other) => overlap(row, other)))
  const isFinished = isUndisputed && isSigned(copy) && (news.length > 0 || !isSigned(rows))
  if (tellsAll && (!isWaiting || isFinished)) return { ...NO_CHANGE, deletes: rows, inserts: copy }

  const counts = (row: DayRow) => (row.status === DRIVING ? [row] : besides(row, standing))
  const noted = withNoteOf([...rows, ...copy])
  if (news.flatMap(counts).length === 0) return isSigned(rows) ? NO_CHANGE : planTo(rows, rows.map(noted))
  // Another phone has had the day since: its notes on the duties that both know are the newer ones.
  const taken = told.flatMap(counts)
  const kept = rows.flatMap((row) => (isDutyRow(row) || isMoveRow(row) ? besides(row, taken) : [row]))
  const others = copy.filter((row) => !isDutyRow(row) && !kept.some((other) => isSameEvent(row, other)))
  const added = [...taken, ...others].map((row) => ({ ...row, uploaded: 0 }))
  // The driver hasn't signed this mixture.
  return planTo(rows, [...kept, ...added].filter(({ status }) => status !== CERTIFIED).map(noted))
}

/** A duty without a word of the driver's takes what he wrote on it in the other copy. */
const withNoteOf =
  (rows: DayRow[]) =>
  (row: DayRow): DayRow => {
    if (!isDutyRow(row) || driversText(row.reason)) return row
    const noted = rows.find((other) => isSameEvent(row, other) && driversText(other.reason))
    return noted ? { ...row, reason: `${row.reason} ${driversText(noted.reason)}`.trim() } : row
  }

/** A log is sent up to the end of a minute in which the duty may still change. */
const isToldAhead = ({ starttime }: DayRow, told: DayRow[]) =>
  told.every(({ endtime }) => endtime <= starttime + MINUTE)

/** The phone was laid aside in the last minute that it told: it may be the first one that he told elsewhere. */
function untilHandover(own: ElogRow[], told: DayRow[]): DayRow[] {
  const last = own.at(-1)
  if (!last || last.status === DRIVING) return own
  const lastMinute = last.endtime - MINUTE
  const isHandover = last.starttime < lastMinute && told.some(({ starttime }) => starttime === lastMinute)
  return isHandover ? [...own.slice(0, -1), { ...last, endtime: lastMinute }] : own
}

/** Not so "driving since midnight": that is all that he could answer to a phone without his log. */
const isDriversOwn = ({ status, eventstatus, starttime, logdate }: ElogRow) =>
  eventstatus === BY_DRIVER ? status !== DRIVING || starttime > logdate : status === DRIVING

const ofStatus = (rows: DayRow[], wanted: number) => rows.filter(({ status }) => status === wanted)

const isSigned = (rows: DayRow[]) => ofStatus(rows, CERTIFIED).length > 0

const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status && row.starttime === other.starttime
