import { db } from '../../config/db.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { dayDelta, setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, IN_STEP_WITH_SERVER } from '../../elog/changeDay.ts'
import { type DayPlan, type DayRow, lasts, planTo } from '../../elog/rows/dayRows.ts'
import { goesAgain, timeOf } from '../../elog/rows/heard.ts'
import { DAYS_KEPT } from '../../elog/wholeDays.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { CERTIFIED, type ElogRow } from '../../records/log/elogRow.ts'

/** With a start date that is still ahead, nothing would be sent, and all of it would pass for sent. */
const firstDayToSend = () =>
  Math.min(uploads.logUploadFromDate || dayDelta(todayMidnight(), -DAYS_KEPT), todayMidnight())

/** The log days of which something isn't on the server yet, oldest first. Undefined when the log can't be read. */
export async function unsentDays(driver: number, before = Infinity): Promise<number[] | undefined> {
  const days = await db.tryRead<Pick<ElogRow, 'logdate'>>(
    'SELECT DISTINCT logdate FROM elog WHERE peopleid = ? AND uploaded <> 1 AND logdate >= ? ORDER BY logdate',
    [driver, firstDayToSend()],
  )
  return days.ok ? days.value.map(({ logdate }) => logdate).filter((day) => day < before) : undefined
}

/** Not so the days that were cut at the midnights of another home terminal. */
export const isLogDay = (logdate: number) => setToMidnightTz(logdate) === logdate

/** Whether the phone holds such a day. A log that can't be read may hold anything. */
export async function hasStrayDays(driver: number): Promise<boolean> {
  const days = await db.tryRead<Pick<ElogRow, 'logdate'>>(
    'SELECT DISTINCT logdate FROM elog WHERE peopleid = ? AND logdate >= 0',
    [driver],
  )
  return !days.ok || !days.value.every(({ logdate }) => isLogDay(logdate))
}

const WHOLE_LOG = { lastDay: Number.MAX_SAFE_INTEGER, ...IN_STEP_WITH_SERVER, once: true }

/** Before an upload. Stray days are filed all at once, sent or not: each log day is made of two of them. */
export async function putInOrder(driver: number): Promise<void> {
  if (await hasStrayDays(driver)) await changeDay(0, planFiling, WHOLE_LOG)
  const days = (await unsentDays(driver)) ?? []
  await Promise.all(days.map((day) => changeDay(day, planFiling, { evenCertified: true, once: true })))
}

/** Puts right what can't be sent as it is: every row stands on the log day that it tells about. */
export const planFiling = (rows: ElogRow[]): DayPlan => planTo(rows, rows.flatMap(filed))

/** On the log days that it tells about. */
export function filed(row: DayRow): DayRow[] {
  const parts = byLogDay(row)
  // The server has it on the days of the other home terminal: all of them go, or one would take away a part of the next.
  if (!isLogDay(row.logdate)) return parts.map(goesAgain)
  // The days beside it tell their own beginning and end.
  const part = parts.find(({ logdate }) => logdate === row.logdate) ?? parts[0]
  if (!part) return []
  return [row.rowid === undefined ? part : { ...part, rowid: row.rowid }]
}

/**
 * A row as the log days hold it. One that was written for another home terminal crosses a midnight; one without a time
 * tells nothing.
 */
export function byLogDay(row: DayRow): DayRow[] {
  const { status, starttime, endtime } = row
  if (starttime <= 0 || endtime < starttime) return []
  if (status === CERTIFIED) {
    const day = setToMidnightTz(starttime + DAY_UNIX / 2)
    return [{ ...row, logdate: day, starttime: day, endtime: day }]
  }
  if (!lasts(row)) return [onItsDay(row)]
  const logdate = setToMidnightTz(starttime)
  const midnight = dayDelta(logdate, 1)
  if (endtime <= midnight) return [{ ...row, logdate }]
  // Each of its days goes up anew: the server would lose one half by the other.
  const rest = { logdate: midnight, starttime: midnight, endtime: Math.min(endtime, dayDelta(midnight, 1)) }
  return [goesAgain({ ...row, logdate, endtime: midnight }), goesAgain({ ...row, ...rest, rowid: undefined })]
}

/** What happened once is told once. An inspection has the bounds of its duty, and as a rule its own time within them. */
function onItsDay(row: DayRow): DayRow {
  const time = timeOf(row)
  const logdate = setToMidnightTz(row.starttime <= time && time < row.endtime ? time : row.starttime)
  const within = (time: number) => Math.min(Math.max(time, logdate), dayDelta(logdate, 1))
  return { ...row, logdate, starttime: within(row.starttime), endtime: within(row.endtime) }
}
