import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { tuning } from '../../core/build.ts'
import { dayDelta, dayLength, todayMidnight } from '../../core/time/clock.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { unreadDuties } from '../unreadRows.ts'

/** How much of each log day the duties tell, in ms. A day without any is missing in `dayTotals`. */
type DayTotals = { daysAreFull: boolean; dayTotals: Map<number, number> }

type Told = { logdate: number; told: number }

const TOTALS = `SELECT logdate, SUM(endtime - starttime) AS told FROM elog
  WHERE peopleid = ? AND status BETWEEN 0 AND ${ON_DUTY} AND logdate BETWEEN ? AND ? GROUP BY logdate`

/** Looks through the last two weeks before today, if not given. A phone that holds only full days waits for no server. */
export async function checkDayTotals(
  firstDay = dayDelta(todayMidnight(), -tuning.LOCAL_DAYS_BACK),
  lastDay = dayDelta(todayMidnight(), -1),
): Promise<DayTotals> {
  const days = await db.read<Told>(TOTALS, [getPeopleID(), firstDay, lastDay])
  // What the server can't tell either is not to be waited for.
  const isFull = ({ logdate, told }: Told) => told >= dayLength(logdate) || unreadDuties(logdate).length > 0
  const daysAreFull = days.length > 0 && days.every(isFull)
  if (daysAreFull) logLoading.downloadEldDay = -1
  return { daysAreFull, dayTotals: new Map(days.map(({ logdate, told }) => [logdate, told])) }
}
