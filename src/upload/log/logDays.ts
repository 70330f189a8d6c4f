import { db } from '../../config/db.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, IN_STEP_WITH_SERVER } from '../../elog/changeDay.ts'
import { byLogDay } from '../../elog/rows/byLogDay.ts'
import { type DayPlan, type DayRow, planTo } from '../../elog/rows/dayRows.ts'
import { goesAgain, IS_WAITING } from '../../elog/rows/heard.ts'
import { DAYS_KEPT } from '../../elog/wholeDays.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'

/** The carrier may set the first day to be sent. One in the future counts as today: otherwise the log would pass for sent. */
const firstDayToSend = () =>
  Math.min(uploads.logUploadFromDate || dayDelta(todayMidnight(), -DAYS_KEPT), todayMidnight())

/** The log days that have something to be sent, oldest first. Undefined if the log can't be read. */
export async function unsentDays(driver: number, before = Infinity): Promise<number[] | undefined> {
  const days = await db.tryRead<Pick<ElogRow, 'logdate'>>(
    `SELECT DISTINCT logdate FROM elog WHERE peopleid = ? AND ${IS_WAITING} AND logdate >= ? ORDER BY logdate`,
    [driver, firstDayToSend()],
  )
  return days.ok ? days.value.map(({ logdate }) => logdate).filter((day) => day < before) : undefined
}

/** Whether this `logdate` is a midnight of the present home terminal. Rows from before a change of terminal may have another one's. */
export const isLogDay = (logdate: number) => setToMidnightTz(logdate) === logdate

/** Whether the phone has rows on the days of another home terminal. True, too, if the log can't be read. */
export async function hasStrayDays(driver: number): Promise<boolean> {
  const days = await db.tryRead<Pick<ElogRow, 'logdate'>>(
    'SELECT DISTINCT logdate FROM elog WHERE peopleid = ? AND logdate >= 0',
    [driver],
  )
  return !days.ok || !days.value.every(({ logdate }) => isLogDay(logdate))
}

const WHOLE_LOG = { lastDay: Number.MAX_SAFE_INTEGER, ...IN_STEP_WITH_SERVER, once: true }

/**
 * Call before an upload. Moves the rows of another home terminal's days to this one's. All are moved at once, sent or not, because each new
 * day is made from parts of two old ones.
 */
export async function putInOrder(driver: number): Promise<void> {
  if (await hasStrayDays(driver)) await changeDay(0, planFiling, WHOLE_LOG)
  const days = (await unsentDays(driver)) ?? []
  await Promise.all(days.map((day) => changeDay(day, planFiling, { evenCertified: true, once: true })))
}

/** Puts each row on the log day in which its time lies. */
export const planFiling = (rows: ElogRow[]): DayPlan => planTo(rows, rows.flatMap(filed))

/** The row on its log day, or its parts if it lies in two. */
export function filed(row: DayRow): DayRow[] {
  const parts = byLogDay(row)
  // The server has the old terminal's days. All parts are sent anew: a single new day would delete a part of the day beside it there.
  if (!isLogDay(row.logdate)) return parts.map(goesAgain)
  // Only the part on the row's own day is kept. The days beside it have rows of their own.
  const part = parts.find(({ logdate }) => logdate === row.logdate) ?? parts[0]
  if (!part) return []
  return [row.rowid === undefined ? part : { ...part, rowid: row.rowid }]
}
