import { isAssumed } from '../../elog/rows/claim.ts'
import { type DayRow, lastDuty } from '../../elog/rows/dayRows.ts'
import { heardUntil } from '../../elog/rows/heard.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'

/** The duty of a driver who signs in, by the carrier's last word. Driving becomes On Duty: he has stopped by now, perhaps at a dock. */
export const startingDuty = (atCarrier: number): Duty =>
  ([OFF_DUTY, SLEEPER, ON_DUTY, ON_DUTY] as const)[atCarrier] ?? OFF_DUTY

/**
 * The duty of a driver who has signed in, by his log. `atCarrier` is the carrier's word at the sign-in. `isTakenOver`: he comes from another
 * phone, and the carrier's copy of the log hasn't come yet. Then its word counts more than rows that it hasn't heard: this phone may have gone
 * on telling them after he had left it.
 */
export function dutyAfterSignIn(log: DayRow[], atCarrier: Duty, now: number, isTakenOver: boolean): Duty {
  const last = lastDuty(isTakenOver ? log.filter((row) => heardUntil(row) > row.starttime) : log)
  if (!last) return atCarrier
  const { status: goesOn, isHisWord } = untold(last, now)
  // The driver was at work, and no phone has told more for over an hour: it was lost, or laid aside.
  if (!isHisWord || (isAssumed(last) && goesOn <= SLEEPER)) return OFF_DUTY
  return isTakenOver ? atCarrier : goesOn
}
