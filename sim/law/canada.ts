// SOR/2005-313 for a truck south of latitude 60.
import { type CycleLaw, cycleFindings } from './cycle.ts'
import { type Finding, findingAt, type Law } from './finding.ts'
import { DAY, HOUR, isDriving, isRest, isWork, type Log } from './log.ts'
import { offDutyFindings } from './offDuty.ts'
import { type ShiftLaw, shiftFindings } from './shifts.ts'

/** Sections 13, 18 and 19. */
const SHIFT: ShiftLaw = {
  wholeRest: 8 * HOUR,
  mayDrive: ({ driven, worked, elapsed }) =>
    driven <= 13 * HOUR && worked <= 14 * HOUR && elapsed <= 16 * HOUR,
  isInBerthOnly: true,
  // Of a single driver, or of a team.
  isPair: (first, second) =>
    first.asleep + second.asleep >= 10 * HOUR || Math.min(first.asleep, second.asleep) >= 4 * HOUR,
}

/** Sections 26 to 28. */
export const CYCLE_1: CycleLaw = { limit: 70 * HOUR, days: 7, restart: 36 * HOUR }
export const CYCLE_2: CycleLaw = { limit: 120 * HOUR, days: 14, restart: 72 * HOUR }

export const canadianLaw =
  (cycle: CycleLaw): Law =>
  (log, from) => [
    ...shiftFindings(log, from, SHIFT),
    ...cycleFindings(log, from, cycle),
    ...midnights(log, from).flatMap((midnight) => [
      ...dayFindings(log, midnight),
      ...offDutyFindings(log, midnight),
      ...dayOffFindings(log, midnight),
    ]),
  ]

const midnights = (log: Log, from: number) =>
  Array.from({ length: Math.ceil((log.length - from) / DAY) }, (_, index) => from + index * DAY)

/** Section 12: 13 hours of driving and 14 of work in a day. */
function dayFindings(log: Log, midnight: number): Finding[] {
  let [driven, worked] = [0, 0]
  for (let minute = midnight; minute < Math.min(midnight + DAY, log.length); minute++) {
    if (isWork(log[minute])) worked++
    if (!isDriving(log[minute])) continue
    driven++
    if (driven > 13 * HOUR || worked > 14 * HOUR) return [findingAt('day', minute)]
  }
  return []
}

/** Section 25: who drives has had a day off since the beginning of the 14 days before. */
function dayOffFindings(log: Log, midnight: number): Finding[] {
  let rested = 0
  for (let minute = midnight - 14 * DAY; minute < Math.min(midnight + DAY, log.length); minute++) {
    rested = minute < 0 || isRest(log[minute]) ? rested + 1 : 0
    if (rested === DAY) return []
    if (minute >= midnight && isDriving(log[minute])) return [findingAt('day off', minute)]
  }
  return []
}
