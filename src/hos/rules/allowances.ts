import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import type { LogDay } from '../logDay.ts'
import { CANADIAN_SHIFT, type Cycle, cycleOf, getCycleResetHours, US_SHIFT } from './cycleTable.ts'
import type { DayMarks } from './dayMarks.ts'
import { hasNewRules, type Rules } from './rules.ts'

/** What one country's rules allow on a log day, in hours unless told otherwise. */
export type Limits = {
  country: RuleCountry
  driving: number
  /** Canada: after so much work in a shift, the driver may not drive any more. */
  onDuty: number
  /** The time off duty before a new shift. */
  rest: number
  /** How long after the beginning of a shift the driver may still drive, in ms. */
  window: number
  /** The hours of the window in a violation's text. With both short-haul exceptions it may say 14 where `window` has 16. */
  namedWindow: number
  /** With passengers the window stands still while the driver rests. */
  isPausedByRest: boolean
  /** At least one of the two rests of a split must be so long, in the sleeper berth and without a pause. */
  sleeper: number
  /** Both rests of a split together. */
  split: number
  teamDays: number[]
  /** Also the shorter rest of a split doesn't count towards the window. In the US that is so since 2020. */
  isPausedByShortPart: boolean
  /** Undefined for a driver without a cycle. */
  cycle: Cycle | undefined
  /** The time off duty that begins a new cycle; 0 where none does. */
  restart: number
  /** False here. `northernCycleFindings` judges the cycle once more with true, by the hours that count north of latitude 60. */
  isNorth: boolean
}

export function usLimits({ day, marks, rules }: LogDay): Limits {
  const cycle = cycleOf(rules.cycle.us)
  const { driving, rest, window } = cycle ?? US_SHIFT
  const namedWindow = rules.passengerCarrying ? 15 : (window ?? usWindow(marks, rules))
  return {
    country: US_RULES,
    ...(rules.passengerCarrying ? { driving: 10, rest: 8 } : { driving, rest }),
    onDuty: Number.POSITIVE_INFINITY,
    namedWindow,
    window: (rules.shortHaul16 && !rules.build.server40 ? 16 : namedWindow) * HOUR,
    isPausedByRest: rules.passengerCarrying,
    sleeper: usSleeper(day, rules),
    split: 10,
    teamDays: rules.teamDays,
    isPausedByShortPart: hasNewRules(rules, day),
    cycle,
    restart: getCycleResetHours(rules.restart.us),
    isNorth: false,
  }
}

export function canadianLimits({ rules, countries }: LogDay): Limits {
  const cycle = cycleOf(rules.cycle.canadian)
  const { driving, rest, window = CANADIAN_SHIFT.window } = cycle ?? CANADIAN_SHIFT
  return {
    country: CANADIAN_RULES,
    driving,
    onDuty: cycle?.isProvincial || rules.shortHaul100 ? Number.POSITIVE_INFINITY : 14,
    rest,
    namedWindow: window,
    window: window * HOUR,
    isPausedByRest: false,
    sleeper: 2,
    split: countries.north || cycle?.isProvincial ? 8 : 10,
    teamDays: rules.teamDays,
    isPausedByShortPart: true,
    cycle,
    restart: getCycleResetHours(rules.restart.canadian),
    isNorth: false,
  }
}

/** Drivers with passengers and those of the oil field may split their sleep as they like. */
function usSleeper(day: number, rules: Rules): number {
  if (rules.passengerCarrying || rules.build.passenger || rules.build.ogm) return 2
  return hasNewRules(rules, day) ? 7 : 8
}

function usWindow(marks: DayMarks, { shortHaul16, shortHaul100, build }: Rules): number {
  const claimsDay = build.server40 ? marks.hasSixteenHours : !shortHaul100
  return shortHaul16 && claimsDay && !marks.leftRadius ? 16 : 14
}
