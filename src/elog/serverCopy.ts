import type { ElogRow, NewElogRow } from '../records/elogRow.ts'
import { changeDay, type DayChange, NO_CHANGE } from './changeDay.ts'
import { besides, type DayRow, isDutyRow, isMoveRow, isSameRow } from './dayRows.ts'

/** Whether the row is still as it was sent. */
const isUnchanged = (sent: ElogRow[]) => (row: ElogRow) =>
  sent.some((other) => other.rowid === row.rowid && isSameRow(row, other))

/** Puts the server's rows in the place of those that were sent. What the driver changed meanwhile stays as it is. */
export function takeServerDay(day: number, sent: ElogRow[], copy: NewElogRow[]): Promise<DayChange> {
  return changeDay(day, (rows) => planServerDay(rows, sent, copy), { fromServer: true })
}

export function planServerDay(rows: ElogRow[], sent: ElogRow[], copy: NewElogRow[]) {
  if (copy.length === 0) return NO_CHANGE
  const deletes = rows.filter(isUnchanged(sent))
  const changed = rows.filter((row) => !deletes.includes(row))
  const removed = sent.filter(({ rowid }) => !rows.some((row) => row.rowid === rowid))
  const inserts = copy
    .filter((row) => ![...changed, ...removed].some((other) => isSameEvent(row, other)))
    .flatMap((row) => withoutChanged(row, changed))
  return { ...NO_CHANGE, deletes, inserts }
}

const isSameEvent = (row: DayRow, other: DayRow) =>
  row.status === other.status && row.starttime === other.starttime && row.violation === other.violation

/** What the driver changed meanwhile takes the place of the server's. */
function withoutChanged(row: NewElogRow, changed: ElogRow[]): DayRow[] {
  const kind = [isDutyRow, isMoveRow].find((isKind) => isKind(row))
  return kind ? besides(row, changed.filter(kind)) : [row]
}
