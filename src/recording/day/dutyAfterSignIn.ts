import { isAssumed } from '../../elog/rows/claim.ts'
import { type DayRow, lastDuty } from '../../elog/rows/dayRows.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'

/** The duty of a driver who signs in, by the carrier's last word. Driving becomes On Duty: he has stopped by now, perhaps at a dock. */
export const startingDuty = (atCarrier: number): Duty =>
  ([OFF_DUTY, SLEEPER, ON_DUTY, ON_DUTY] as const)[atCarrier] ?? OFF_DUTY

/** The duty of a driver who has signed in, by his log. `atCarrier`: the carrier's word at the sign-in. */
export function dutyAfterSignIn(log: DayRow[], atCarrier: Duty, now: number): Duty {
  const last = lastDuty(log)
  if (!last) return atCarrier
  const { status, isHisWord } = untold(last, now)
  // The driver was at work, and no phone has told more for over an hour: it was lost, or laid aside.
  return isHisWord && !(isAssumed(last) && status <= SLEEPER) ? status : OFF_DUTY
}
