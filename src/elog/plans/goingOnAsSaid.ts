import { isAssumed, said } from '../rows/claim.ts'
import { byStart, certifiedDays, type DayRow, tellsTime } from '../rows/dayRows.ts'

type Told = Pick<DayRow, 'status' | 'endtime'>

/**
 * The driver has said a duty that goes on in rows which a phone has only filled. He sees one duty, and means all of it, over midnight, too.
 * Days that he has signed stay as they are.
 */
export function goingOnAsSaid(rows: DayRow[], { status, endtime }: Told): DayRow[] {
  const signed = certifiedDays(rows)
  let end = endtime
  const meant = new Set<DayRow>()
  for (const row of rows.filter(tellsTime).sort(byStart)) {
    if (row.starttime !== end || row.status !== status || !isAssumed(row) || signed.has(row.logdate)) continue
    meant.add(row)
    end = row.endtime
  }
  return rows.map((row) => (meant.has(row) ? said(row, row.starttime) : row))
}
