// A carrier's server may know the twelve slots of `authority` and drop what stands behind them. Then its copy of the log doesn't tell who said a
// duty. This finds the best that can be known without it: else the rest that a next phone assumed would outweigh the work before it.
import { CERTIFIED, type NewElogRow, OFF_DUTY, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { assumed, isClaimLost, saidAt, withClaimOf } from '../rows/claim.ts'
import { type DayRow, tellsTime } from '../rows/dayRows.ts'
import { heardUntil } from '../rows/heard.ts'

/** The carrier's copy with the claims that follow from this phone's own log. */
export function withLostClaims(copy: NewElogRow[], own: DayRow[]): NewElogRow[] {
  // What the driver has signed is his word, whatever a phone had assumed.
  const signed = new Set(copy.filter(({ status }) => status === CERTIFIED).map(({ logdate }) => logdate))
  const duties = own.filter(tellsTime)
  let filled: { endtime: number; at: number } | undefined
  return copy
    .toSorted((one, other) => one.starttime - other.starttime)
    .map((row) => {
      if (!tellsTime(row) || !isClaimLost(row) || signed.has(row.logdate)) return row
      const told = duties.find(
        ({ status, starttime }) => status === row.status && starttime === row.starttime,
      )
      if (told) return withClaimOf(row, told)
      // A next phone has heard of this one's work up to here, and has filled the time since. What he enters himself isn't recorded.
      const left = duties.find((duty) => duty.status > SLEEPER && heardUntil(duty) === row.starttime)
      const at = left ? saidAt(left) : filled?.endtime === row.starttime ? filled.at : undefined
      if (at === undefined || row.status !== OFF_DUTY || row.eventstatus !== RECORDED) return row
      filled = { endtime: row.endtime, at }
      return assumed(row, at)
    })
}
