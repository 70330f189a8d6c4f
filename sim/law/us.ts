// 49 CFR 395 for a truck, as it stands since September 2020.
import { cycleRule } from './cycle.ts'
import type { DayRule, Law } from './judge.ts'
import { DAY, HOUR, isAtHome, isDriving } from './log.ts'
import type { ShiftLaw } from './shifts.ts'

/** 395.3(a)(1)-(3), 395.1(g)(1). */
const shift: ShiftLaw = {
  wholeRest: 10 * HOUR,
  mayDrive: ({ driven, elapsed }) => driven <= 11 * HOUR && elapsed <= 14 * HOUR,
  isInBerthOnly: false,
  isPair: (first, second) =>
    first.length + second.length >= 10 * HOUR && Math.max(first.asleep, second.asleep) >= 7 * HOUR,
}

/** 395.5(a). */
const busShift: ShiftLaw = {
  ...shift,
  wholeRest: 8 * HOUR,
  mayDrive: ({ driven, worked }) => driven <= 10 * HOUR && worked <= 15 * HOUR,
}

/** 395.3(a)(3)(ii): after 8 hours of driving, half an hour of anything else. */
const breakRule: DayRule = (log, midnight) => {
  let [driven, paused] = [0, 0]
  for (let minute = Math.max(0, midnight - DAY); minute < midnight + DAY; minute++) {
    paused = isDriving(log[minute]) ? 0 : paused + 1
    if (paused === HOUR / 2) driven = 0
    if (isDriving(log[minute])) driven++
    if (minute >= midnight && isAtHome(log[minute]) && driven > 8 * HOUR) return minute
  }
}

/** 395.3(b) and (c). */
const cycleOf = (hours: number, days: number, restart = 34) =>
  cycleRule(hours * HOUR, { days, restart: restart * HOUR })

export const US_SIXTY: Law = { shift, days: { break: breakRule, cycle: cycleOf(60, 7) } }
export const US_SEVENTY: Law = { shift, days: { break: breakRule, cycle: cycleOf(70, 8) } }

// In the next two, the drivers have no berth: the law would let them split their sleep more freely than the app does.

/** 395.5(b): with passengers no rest begins a new cycle. */
export const US_BUS: Law = {
  shift: busShift,
  days: { cycle: cycleOf(70, 8, Number.POSITIVE_INFINITY) },
  hasNoBerth: true,
}
/** 395.1(d). */
export const US_WELL: Law = { shift, days: { break: breakRule, cycle: cycleOf(70, 8, 24) }, hasNoBerth: true }
