// A carrier's server may know the twelve slots of `authority` and drop what stands behind them. Then its copy of the log doesn't tell who said a
// duty. This finds the best that can be known without it: else the rest that a next phone assumed would outweigh the work before it.
import { MINUTE } from '../../core/text/units.ts'
import {
  BY_DRIVER,
  CERTIFIED,
  type NewElogRow,
  OFF_DUTY,
  RECORDED,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import { assumed, isAssumed, isClaimLost, said, saidAt, withClaimOf } from '../rows/claim.ts'
import { type DayRow, overlap, tellsTime } from '../rows/dayRows.ts'
import { heardPart, heardUntil } from '../rows/heard.ts'

/** The carrier's copy with the claims that follow from this phone's own log. */
export function withLostClaims(copy: NewElogRow[], own: DayRow[]): NewElogRow[] {
  // What the driver has signed is his word, whatever a phone had assumed.
  const signed = new Set(copy.filter(({ status }) => status === CERTIFIED).map(({ logdate }) => logdate))
  const duties = own.filter(tellsTime)
  let filled: { endtime: number; at: number } | undefined
  return copy
    .toSorted((one, other) => one.starttime - other.starttime)
    .map((row) => {
      if (!tellsTime(row) || signed.has(row.logdate)) return row
      const isLost = isClaimLost(row)
      const told = duties.find(
        ({ status, starttime }) => status === row.status && starttime === row.starttime,
      )
      if (told && !isLost) return row
      if (told) {
        // Who tells that this duty went on where this phone had only filled the time knew the word before that, too.
        const filledOver = duties.findLast((duty) => isAssumed(duty) && overlap(duty, row))
        const isLater = filledOver && !isAssumed(told) && saidAt(filledOver) > saidAt(told)
        return isLater ? said(row, saidAt(filledOver)) : withClaimOf(row, told)
      }
      // A next phone has heard of this one's work up to here, and has filled the time since, also behind a duty that somebody has entered there.
      const left =
        row.eventstatus !== BY_DRIVER &&
        duties.find((duty) => duty.status > SLEEPER && heardUntil(duty) === row.starttime)
      const at = left ? saidAt(left) : filled?.endtime === row.starttime ? filled.at : undefined
      const isRecorded = row.eventstatus === RECORDED
      if (at !== undefined && isRecorded === (row.status === OFF_DUTY)) {
        filled = { endtime: row.endtime, at }
        if (isRecorded) return isLost ? assumed(row, at) : row
      }
      if (!isLost) return row
      // Who tells anew what the carrier had heard of this phone has said so later.
      const replaced = duties.findLast((duty) => heardPart(duty).some((part) => overlap(part, row)))
      return replaced && saidAt(replaced) >= row.starttime ? said(row, saidAt(replaced) + MINUTE) : row
    })
}
