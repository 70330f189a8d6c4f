import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import { nonCdlRadius, shortHaulRadius } from '../exemptions/shortHaulRadius.ts'
import type { LogDay } from '../logDay.ts'
import { CANADIAN_SHIFT, type Cycle, cycleOf, getCycleResetHours, US_SHIFT } from './cycleTable.ts'
import type { DayMarks } from './dayMarks.ts'
import { hasNewRules, type Rules } from './rules.ts'

/** What one country's rules allow on a log day, in hours unless told otherwise. */
export type Limits = {
  country: RuleCountry
  driving: number
  /** Canada: after so much work in a shift nobody drives. */
  onDuty: number
  /** Off duty, until a new shift may begin. */
  rest: number
  /** Of a shift, in ms. */
  window: number
  /** What a violation of the window calls it. */
  namedWindow: number
  /** With passengers the window stands still while the driver rests. */
  isPausedByRest: boolean
  /** In the sleeper berth without a pause: at least one of the two rests of a split. */
  sleeper: number
  /** Both rests of a split together. */
  split: number
  /** The log days with a co-driver. */
  teamDays: number[]
  /** The window also leaves out a second rest that is not the long sleep; in the US since 2020. */
  isPausedByShortPart: boolean
  /** Undefined for a driver without a cycle. */
  cycle: Cycle | undefined
  /** Off duty, until a new cycle begins; 0 where none does. */
  restart: number
  /** Canada north of latitude 60, where a cycle can have more hours. */
  isNorth: boolean
}

export function usLimits({ day, marks, rules }: LogDay): Limits {
  const cycle = cycleOf(rules.cycle.us)
  const { driving, rest, window } = cycle ?? US_SHIFT
  const namedWindow = rules.passengerCarrying ? 15 : (window ?? usWindow(day, marks, rules))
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

/** Drivers with passengers and those of the oil field may share their sleep out freely. */
function usSleeper(day: number, rules: Rules): number {
  if (rules.passengerCarrying || rules.build.passenger || rules.build.ogm) return 2
  return hasNewRules(rules, day) ? 7 : 8
}

function usWindow(day: number, marks: DayMarks, rules: Rules): number {
  if (marks.leftRadius) return 14
  const { shortHaul16, shortHaul100, build } = rules
  if (!build.server40) return shortHaul16 && !shortHaul100 ? 16 : 14
  if (shortHaul16 && marks.hasSixteenHours) return 16
  return shortHaul100 && hasShortWindow(day, marks, rules) ? 12 : 14
}

/** A driver who stays within the radius needs no log of his duties, if he is back after so many hours. */
function hasShortWindow(day: number, marks: DayMarks, rules: Rules): boolean {
  if (marks.option === 'non-CDL') return !nonCdlRadius(day, marks, rules).isOutside
  const isLifted = marks.option === 'CDL' ? hasNewRules(rules, day) : rules.readyMixed
  return !isLifted && !shortHaulRadius(day, marks, rules).isOutside
}
