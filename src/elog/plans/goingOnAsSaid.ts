import { SLEEPER } from '../../records/log/elogRow.ts'
import { isAssumed, said } from '../rows/claim.ts'
import { byStart, certifiedDays, type DayRow, tellsTime } from '../rows/dayRows.ts'

type Told = Pick<DayRow, 'status' | 'endtime'>

/**
 * The driver has said a duty that goes on in rows which a phone has only filled. He sees one duty, or one rest, and means all of it, over
 * midnight, too. Days that he has signed stay as they are.
 */
export function goingOnAsSaid(rows: DayRow[], { status, endtime }: Told): DayRow[] {
  const signed = certifiedDays(rows)
  let end = endtime
  const meant = new Set<DayRow>()
  for (const row of rows.filter(tellsTime).sort(byStart)) {
    // Behind his hours in the berth, a phone assumes Off Duty.
    const isOther = row.status !== status && Math.max(row.status, status) > SLEEPER
    if (row.starttime !== end || isOther || !isAssumed(row) || signed.has(row.logdate)) continue
    meant.add(row)
    end = row.endtime
  }
  return rows.map((row) => (meant.has(row) ? said(row, row.starttime) : row))
}
