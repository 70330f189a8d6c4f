import { isAssumed } from '../../elog/rows/claim.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { heardUntil } from '../../elog/rows/heard.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { lastDuty } from '../minute/runningDuty.ts'

// What `CURRENT_DUTY_SINCE` holds from a sign-in until the log has been read.
export const SINCE_LOG_ENDS = 0
/** He comes from another phone: with what he begins here counts against what that one goes on telling. */
export const SINCE_TAKEN_OVER = -1
/** He may come from another phone. */
export const SINCE_DOUBTED = -2

/** By the carrier's last word. Nobody starts in driving: who drove has just stopped, at a dock perhaps. */
export function startingDuty(told: number): Duty {
  if (told === SLEEPER) return SLEEPER
  return told === DRIVING || told === ON_DUTY ? ON_DUTY : OFF_DUTY
}

/**
 * With what a driver goes on whose last run was another's, or on another phone. `told` is what the carrier said at the sign-in: it
 * counts where its copy of the log hasn't come yet, which knows more. What a phone went on telling after he had left it doesn't.
 */
export function dutyAfterSignIn(
  log: DayRow[],
  told: Duty | undefined,
  now: number,
  isTakenOver: boolean,
): Duty {
  // A clock that ran ahead has told of times to come.
  const begun = log.filter(({ starttime }) => starttime <= now)
  const isUnjoined = isTakenOver && told !== undefined
  const last = lastDuty(isUnjoined ? begun.filter(isHeard) : begun)
  if (!last) return told ?? OFF_DUTY
  const { status: goesOn, isHisWord } = untold(last, now)
  // The phone that told his work was lost, or has been laid aside.
  if (!isHisWord || isAssumed(last)) return OFF_DUTY
  return isUnjoined ? told : goesOn
}

const isHeard = (row: DayRow) => heardUntil(row) > row.starttime
