import { SLEEPER } from '../../records/log/elogRow.ts'
import { SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { isAssumed, said } from '../rows/claim.ts'
import { byStart, certifiedDays, type DayRow, isAt, tellsTime } from '../rows/dayRows.ts'

type Told = Pick<DayRow, 'status' | 'starttime' | 'endtime'>

/**
 * The driver has said a duty that goes on in rows which a phone has only filled. He sees one duty, or one rest, and means all of it, over
 * midnight, too. If his hours end amid such a rest, he means all of a night, but not of a day: another phone may know that he worked then. Days
 * that he has signed stay as they are.
 */
export function goingOnAsSaid(rows: DayRow[], { status, starttime, endtime }: Told): DayRow[] {
  const signed = certifiedDays(rows)
  let end = endtime
  const behind: DayRow[] = []
  for (const row of rows.filter(tellsTime).sort(byStart)) {
    // Behind his hours in the berth, a phone assumes Off Duty.
    const isOther = row.status !== status && Math.max(row.status, status) > SLEEPER
    const isNext = row.starttime > starttime && isAt(end)(row)
    if (!isNext || isOther || !isAssumed(row) || signed.has(row.logdate)) continue
    behind.push(row)
    end = row.endtime
  }
  const isMeant = behind[0]?.starttime === endtime || end - endtime >= SHORTEST_NIGHT
  return isMeant ? rows.map((row) => (behind.includes(row) ? said(row, row.starttime) : row)) : rows
}
