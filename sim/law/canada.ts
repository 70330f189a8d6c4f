// SOR/2005-313 for a truck south of latitude 60.
import { cycleRule } from './cycle.ts'
import type { DayRule, Law } from './judge.ts'
import {
  DAY,
  HOUR,
  isAbroad,
  isAtHome,
  isDriving,
  isExemptOn,
  isRest,
  isSleep,
  isWork,
  type Log,
  runFrom,
} from './log.ts'
import type { ShiftLaw } from './shifts.ts'

/** Sections 13 and 18. */
const shift: ShiftLaw = {
  wholeRest: 8 * HOUR,
  mayDrive: ({ driven, worked, elapsed }) =>
    driven <= 13 * HOUR && worked <= 14 * HOUR && elapsed <= 16 * HOUR,
  isInBerthOnly: true,
  isPair: (first, second) => first.asleep + second.asleep >= 10 * HOUR,
}

/** Section 19: two drivers take turns. */
const teamShift: ShiftLaw = {
  ...shift,
  isPair: (first, second) => shift.isPair(first, second) || Math.min(first.asleep, second.asleep) >= 4 * HOUR,
}

/** Section 12: 13 hours of driving and 14 of work in a day. */
const dayRule: DayRule = (log, midnight) => {
  let [driven, worked] = [0, 0]
  for (let minute = midnight; minute < midnight + DAY; minute++) {
    if (isWork(log[minute])) worked++
    if (!isDriving(log[minute])) continue
    driven++
    if (isAtHome(log[minute]) && (driven > 13 * HOUR || worked > 14 * HOUR)) return minute
  }
}

/** The rest of a day, in minutes. Only pieces of at least `shortest` count; one that goes over midnight is one piece. */
function restedIn(log: Log, midnight: number, shortest: number, belongs: (duty: string) => boolean): number {
  let from = midnight
  while (from > 0 && belongs(log[from - 1])) from--
  let rested = 0
  for (; from < midnight + DAY; from++) {
    const to = from + runFrom(log, from, belongs)
    if (to - from >= shortest) rested += Math.min(to, midnight + DAY) - Math.max(from, midnight)
    from = to
  }
  return rested
}

/** Section 14: 10 hours off duty in a day. */
const offDutyRule: DayRule = (log, midnight) => {
  if (isAbroad(log, midnight + 1) && isAbroad(log, midnight + DAY)) return undefined
  if (isExemptOn(log, midnight)) return undefined
  return restedIn(log, midnight, HOUR / 2, isRest) < 10 * HOUR ? midnight : undefined
}

/** Section 19: for a team, two rests of 4 hours in the berth are enough. */
const teamOffDutyRule: DayRule = (log, midnight) =>
  restedIn(log, midnight, 4 * HOUR, isSleep) < 8 * HOUR ? offDutyRule(log, midnight) : undefined

/** Section 25: a driver must have had a day off in the 14 days before, or since. */
const dayOffRule: DayRule = (log, midnight) => {
  let rested = 0
  for (let minute = midnight - 14 * DAY; minute < midnight + DAY; minute++) {
    rested = minute < 0 || isRest(log[minute]) ? rested + 1 : 0
    if (rested === DAY) return undefined
    if (minute >= midnight && isAtHome(log[minute])) return minute
  }
}

const days = { day: dayRule, 'off duty': offDutyRule, 'day off': dayOffRule }

/** Sections 26 to 28. */
export const CANADA_1: Law = {
  shift,
  days: { ...days, cycle: cycleRule(70 * HOUR, { days: 7, restart: 36 * HOUR }) },
}
export const CANADA_2: Law = {
  shift,
  days: { ...days, cycle: cycleRule(120 * HOUR, { days: 14, restart: 72 * HOUR }) },
}
export const CANADIAN_TEAM: Law = {
  shift: teamShift,
  days: { ...CANADA_1.days, 'off duty': teamOffDutyRule },
}
