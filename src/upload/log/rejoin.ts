import { type DayPlan, NO_CHANGE } from '../../elog/changeDay.ts'
import { besides, type DayRow, isDutyRow, isMoveRow, overlap, planTo } from '../../elog/rows/dayRows.ts'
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
  const standing = isWaiting ? own.filter(isDriversOwn) : []
  const news = told.flatMap((row) => besides(row, ofStatus(own, row.status)))

  const tellsAll = own.every((row) => besides(row, told).length === 0)
  const isUndisputed = !news.some((row) => standing.some((other) => overlap(row, other)))
  const isFinished = news.length > 0 && isUndisputed && ofStatus(copy, CERTIFIED).length > 0
  if (tellsAll && (!isWaiting || isFinished)) return { ...NO_CHANGE, deletes: rows, inserts: copy }

  const taken = news.flatMap((row) => (row.status === DRIVING ? [row] : besides(row, standing)))
  if (taken.length === 0) return NO_CHANGE
  const kept = rows.flatMap((row) => (isDutyRow(row) || isMoveRow(row) ? besides(row, taken) : [row]))
  const others = copy.filter((row) => !isDutyRow(row) && !kept.some((other) => isSameEvent(row, other)))
  const added = [...taken, ...others].map((row) => ({ ...row, uploaded: 0 }))
  // The driver hasn't signed this mixture.
  return planTo(
    rows,
    [...kept, ...added].filter(({ status }) => status !== CERTIFIED),
  )
}

/** Not so "driving since midnight": that is all that he could answer to a phone without his log. */
const isDriversOwn = ({ status, eventstatus, starttime, logdate }: ElogRow) =>
  eventstatus === BY_DRIVER ? status !== DRIVING || starttime > logdate : status === DRIVING

const ofStatus = (rows: DayRow[], wanted: number) => rows.filter(({ status }) => status === wanted)

const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status && row.starttime === other.starttime
