import { CANADIAN_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { msToHHMM, timeOfDay } from '../../core/time/dateTexts.ts'
import { text } from '../../i18n/text.ts'
import type { hoursLeft } from '../../records/log/hoursLeft.ts'

type Split = Pick<
  typeof hoursLeft,
  'ruleCountry' | 'waitingOnSplit' | 'resetSleep' | 'splitDrivingHoursRemaining'
>

/**
 * For a driver who has taken the first rest of a split (`waitingOnSplit`: how long it was, `resetSleep`: when it ended). Both rests must
 * make up 10 hours, and the second one must begin within 14 hours of the first. Empty if no split is open.
 */
export function splitNotice(split: Split, now: number): string {
  const { ruleCountry, waitingOnSplit, resetSleep, splitDrivingHoursRemaining } = split
  const deadline = resetSleep + 14 * HOUR
  if (!waitingOnSplit || !resetSleep || now >= deadline) return ''
  const second = msToHHMM(Math.max(2 * HOUR, 10 * HOUR - waitingOnSplit))
  // The hours left count on that second rest already.
  if (ruleCountry === CANADIAN_RULES)
    return text(
      'Split Sleeper: these hours hold if your next rest is {0} or more in the Sleeper Berth.',
      second,
    )
  const driving = msToHHMM(splitDrivingHoursRemaining)
  return text(
    'Split Sleeper opportunity detected, must begin second {0} hour Off-Duty period by {1} to complete the split. {2} driving remaining in the split.',
    second,
    timeOfDay(deadline),
    driving,
  )
}
