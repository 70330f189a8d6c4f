// What the server's answer makes of a log day that was sent. The driver may have gone on with it meanwhile.
import { CERTIFIED, type ElogRow, type NewElogRow } from '../records/log/elogRow.ts'
import { changeDay, type DayChange, IN_STEP_WITH_SERVER, NO_CHANGE } from './changeDay.ts'
import { besides, type DayPlan, type DayRow, isDutyRow, isMoveRow, isSameRow } from './rows/dayRows.ts'

/** The server took the day: what still stands as it was sent needs no further upload. */
export const markSent = (day: number, sent: ElogRow[]): Promise<DayChange> =>
  changeDay(day, (rows) => planSent(rows, sent), IN_STEP_WITH_SERVER)

/**
 * Puts the server's rows in the place of those that were sent. What the driver changed meanwhile stays as it is, and so
 * does what was recorded after the end of the server's copy: the office has never seen it.
 */
export const takeServerDay = (day: number, sent: ElogRow[], copy: NewElogRow[]): Promise<DayChange> =>
  changeDay(day, (rows) => planServerDay(rows, sent, copy), {
    ...IN_STEP_WITH_SERVER,
    mayCutDriving: 'copy of the server',
  })

function planSent(rows: ElogRow[], sent: ElogRow[]): DayPlan {
  if (removedFrom(rows, sent).length > 0) return NO_CHANGE
  const updates = rows.filter(isUnchanged(sent)).map((row) => ({ ...row, uploaded: 1, forceoff: 0 }))
  return { ...NO_CHANGE, updates }
}

function planServerDay(rows: ElogRow[], sent: ElogRow[], copy: NewElogRow[]): DayPlan {
  if (copy.length === 0) return NO_CHANGE
  const deletes = rows.filter(isUnchanged(sent))
  const changed = rows.filter((row) => !deletes.includes(row))
  // What he has signed meanwhile is not the server's version.
  if (changed.some(({ status }) => status === CERTIFIED)) return NO_CHANGE
  const removed = removedFrom(rows, sent)
  const later = deletes.flatMap((row) => partAfter(row, copy))
  const inserts = copy
    .filter((row) => ![...changed, ...removed, ...later].some((other) => isSameEvent(row, other)))
    .flatMap((row) => withoutChanged(row, changed))
    .map((row) => (removed.length > 0 ? { ...row, uploaded: 0 } : row))
  return { ...NO_CHANGE, deletes, inserts: [...inserts, ...later] }
}

/** What of a row was recorded after the end of a copy of its day. */
function partAfter(row: ElogRow, copy: NewElogRow[]): DayRow[] {
  const end = Math.max(row.logdate, ...copy.filter(isDutyRow).map(({ endtime }) => endtime))
  const lasts = (isDutyRow(row) || isMoveRow(row)) && row.endtime > end
  if (!lasts && row.starttime < end) return []
  return [{ ...row, starttime: Math.max(row.starttime, end), uploaded: 0 }]
}

const isUnchanged = (sent: ElogRow[]) => (row: ElogRow) =>
  sent.some((other) => other.rowid === row.rowid && isSameRow(row, other))

/**
 * The server still has these: it must hear of the whole day again, which no row that is left would tell. A new row may have
 * taken the number of one.
 */
const removedFrom = (rows: ElogRow[], sent: ElogRow[]) =>
  sent.filter(({ rowid, status }) => !rows.some((row) => row.rowid === rowid && row.status === status))

/** The server sends an empty text where the phone holds none. */
export const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status &&
  row.starttime === other.starttime &&
  (row.violation || '') === (other.violation || '')

/** What the driver changed meanwhile takes the place of the server's. */
function withoutChanged(row: NewElogRow, changed: DayRow[]): DayRow[] {
  const kind = [isDutyRow, isMoveRow].find((isKind) => isKind(row))
  return kind ? besides(row, changed.filter(kind)) : [row]
}
