import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { dayDelta, dayLength, todayMidnight } from '../../core/time/clock.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'

/** `dayTotals`: how many ms of a log day its duties tell. A day without duties is missing there. */
type DayTotals = { daysAreFull: boolean; dayTotals: Map<number, number> }

type DayTotal = { logdate: number; total: number }

const TOTALS = `SELECT logdate, SUM(endtime - starttime) AS total FROM elog
  WHERE peopleid = ? AND status BETWEEN 0 AND ${ON_DUTY} AND logdate BETWEEN ? AND ? GROUP BY logdate`

/** Sums up the two weeks before today, unless days are given. If all of them are full, the phone needn't wait for the server's log. */
export async function checkDayTotals(
  firstDay = dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK),
  lastDay = dayDelta(todayMidnight(), -1),
): Promise<DayTotals> {
  const days = await db.read<DayTotal>(TOTALS, [getPeopleID(), firstDay, lastDay])
  const isFull = ({ logdate, total }: DayTotal) => total >= dayLength(logdate)
  const daysAreFull = days.length > 0 && days.every(isFull)
  if (daysAreFull) logLoading.downloadEldDay = -1
  return { daysAreFull, dayTotals: new Map(days.map(({ logdate, total }) => [logdate, total])) }
}
