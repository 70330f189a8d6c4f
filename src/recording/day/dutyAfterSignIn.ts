import { LONGEST_ABSENCE } from '../../config/store/settleSettings.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { isWaiting } from '../../elog/rows/heard.ts'
import { type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { lastDuty } from '../minute/runningDuty.ts'

/** Nobody starts in driving. */
export const startingDuty = (status: number): Duty =>
  ([SLEEPER, ON_DUTY] satisfies Duty[]).find((duty) => duty === status) ?? OFF_DUTY

/**
 * With what a driver goes on whose last run was another's, or on another phone. His log tells it, as far as the carrier
 * hasn't heard that: of the rest its own word, `told`, may be newer.
 */
export function dutyAfterSignIn(rows: DayRow[], told: Duty, now: number): { status: Duty; since: number } {
  const last = lastDuty(rows)
  // The phone that told his work was lost, or has been laid aside.
  if (last && last.status > SLEEPER && now - last.endtime > LONGEST_ABSENCE)
    return { status: OFF_DUTY, since: last.endtime }
  // Nobody knows what he did between the end of his log and now.
  return { status: startingDuty(last && isWaiting(last) ? last.status : told), since: now }
}
