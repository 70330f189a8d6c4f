import { HOUR } from '../../core/text/units.ts'
import { type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { DRIVING, ON_DUTY } from '../../records/log/elogRow.ts'

/** After a longer rest, the driver's working day is over. */
const LONGEST_BREAK = 2 * HOUR
/** Who is on duty for so long without a drive has slept, and forgotten to say so. */
const NIGHT = 8 * HOUR

/** Whether the driver still does the work that he began before midnight, by his `log` of yesterday and today. */
export function worksOverMidnight(log: DayRow[], today: number, now: number): boolean {
  const duties = log.filter(isDutyRow).filter(({ status }, index, rows) => status !== rows[index - 1]?.status)
  let workedUntil = duties[0]?.starttime ?? today
  if (workedUntil >= today) return false
  for (const [index, { starttime, status }] of duties.entries()) {
    const until = duties[index + 1]?.starttime ?? now
    if (status === DRIVING || (status === ON_DUTY && until - starttime < NIGHT)) workedUntil = until
    else if (until >= today && until - workedUntil > LONGEST_BREAK) return false
  }
  return true
}
