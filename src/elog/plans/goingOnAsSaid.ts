import { SLEEPER } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { isAssumed, said } from '../rows/claim.ts'
import { certifiedDays, type DayRow, isAt, tellsTime } from '../rows/dayRows.ts'

type Told = Pick<DayRow, 'status' | 'starttime' | 'endtime'>

/**
 * The driver has said a duty that goes on in rows which a phone has only filled. He sees one duty, or one rest, and means all of it, over
 * midnight, too. Days that he has signed stay as they are.
 */
export function goingOnAsSaid(rows: DayRow[], told: Told): DayRow[] {
  const signed = certifiedDays(rows)
  const filled = rows.filter((row) => tellsTime(row) && isAssumed(row) && !signed.has(row.logdate))
  const behind = filledOnFrom(told, filled)
  // His hours may end amid a filled rest. Of a night he means all, but not of a day: another phone may know that he worked then.
  const isRightBehind = behind[0]?.starttime === told.endtime
  const isNight = (behind.at(-1)?.endtime ?? 0) - told.endtime >= SHORTEST_NIGHT
  return isRightBehind || isNight
    ? rows.map((row) => (behind.includes(row) ? said(row, row.starttime) : row))
    : rows
}

/** The filled rows in which the duty goes on, one behind the other. */
function filledOnFrom(duty: Told, filled: DayRow[]): DayRow[] {
  const next = filled.find(
    (row) => row.starttime > duty.starttime && isAt(duty.endtime)(row) && isAlike(row, duty),
  )
  return next ? [next, ...filledOnFrom(next, filled)] : []
}

/** Behind his hours in the berth, a phone assumes Off Duty. */
const isAlike = (row: Told, duty: Told) =>
  row.status === duty.status || Math.max(row.status, duty.status) <= SLEEPER
