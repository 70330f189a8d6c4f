import { isAssumed } from '../../elog/rows/claim.ts'
import { type DayRow, lastDuty } from '../../elog/rows/dayRows.ts'
import { heardUntil } from '../../elog/rows/heard.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'

/** The duty of a driver who signs in, by the carrier's last word. Driving becomes On Duty: he has stopped by now, perhaps at a dock. */
export function startingDuty(atCarrier: number): Duty {
  if (atCarrier === SLEEPER) return SLEEPER
  return atCarrier === DRIVING || atCarrier === ON_DUTY ? ON_DUTY : OFF_DUTY
}

/**
 * The duty of a driver who has signed in, by his log. `atCarrier` is the carrier's word at the sign-in, as long as its copy of the log hasn't
 * come. If he comes from another phone, `atCarrier` counts more than rows that the carrier hasn't heard: this phone may have gone on telling
 * them after he had left it.
 */
export function dutyAfterSignIn(
  log: DayRow[],
  atCarrier: Duty | undefined,
  now: number,
  isTakenOver: boolean,
): Duty {
  // Rows in the future come from a clock that ran ahead.
  const begun = log.filter(({ starttime }) => starttime <= now)
  const isUnjoined = isTakenOver && atCarrier !== undefined
  const last = lastDuty(isUnjoined ? begun.filter(isHeard) : begun)
  if (!last) return atCarrier ?? OFF_DUTY
  const { status: goesOn, isHisWord } = untold(last, now)
  // The driver was at work, and no phone has told more for over an hour: it was lost, or laid aside.
  if (!isHisWord || isAssumed(last)) return OFF_DUTY
  return isUnjoined ? atCarrier : goesOn
}

const isHeard = (row: DayRow) => heardUntil(row) > row.starttime
