import { db } from '../config/db.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../core/clock.ts'
import type { DayPlan } from '../elog/changeDay.ts'
import { isSameRow } from '../elog/dayRows.ts'
import type { ElogRow } from '../records/elogRow.ts'
import { uploads } from '../records/uploads.ts'

/** How far back the log goes to the server. */
const DAYS_BACK = 183

export const firstDayToSend = () => uploads.logUploadFromDate || dayDelta(todayMidnight(), -DAYS_BACK)

/** The log days of which something isn't on the server yet, oldest first. Undefined when the log can't be read. */
export async function unsentDays(driver: number, before = Infinity): Promise<number[] | undefined> {
  const days = await db.tryRead<Pick<ElogRow, 'logdate'>>(
    'SELECT DISTINCT logdate FROM elog WHERE peopleid = ? AND uploaded = 0 AND logdate >= ? ORDER BY logdate',
    [driver, firstDayToSend()],
  )
  return days.ok ? days.value.map(({ logdate }) => logdate).filter((day) => day < before) : undefined
}

/**
 * Puts right what can't be sent as it is: a row stands on the day that it began, and ends with it. Only a row without a
 * time tells nothing.
 */
export function planFiling(rows: ElogRow[]): DayPlan {
  const hasTime = ({ starttime, endtime }: ElogRow) => starttime > 0 && endtime >= starttime
  return {
    inserts: [],
    updates: rows.filter((row) => hasTime(row) && !isSameRow(row, filed(row))).map(filed),
    deletes: rows.filter((row) => !hasTime(row)),
  }
}

function filed(row: ElogRow): ElogRow {
  const logdate = setToMidnightTz(row.starttime)
  return { ...row, logdate, endtime: Math.min(row.endtime, dayDelta(logdate, 1)) }
}

/**
 * Marks the rows that the server took, as they were sent. Where one of them is gone since, the server must hear of the
 * whole day again.
 */
export function planSent(rows: ElogRow[], sent: ElogRow[]): DayPlan {
  const now = new Map(rows.map((row) => [row.rowid, row]))
  const isWhole = sent.every(({ rowid }) => now.has(rowid))
  const unchanged = sent.filter((row) => isWhole && isSameRow(row, now.get(row.rowid)!))
  return { inserts: [], updates: unchanged.map((row) => ({ ...row, uploaded: 1, forceoff: 0 })), deletes: [] }
}
