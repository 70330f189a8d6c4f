// SOR/2005-313 for a truck south of latitude 60.
import { type CycleLaw, cycleFindings } from './cycle.ts'
import type { Finding, Law } from './finding.ts'
import { countIn, DAY, HOUR, isDriving, isRest, isWork, type Log, longestIn, runFrom } from './log.ts'
import { type ShiftLaw, shiftFindings } from './shifts.ts'

/** Sections 13, 18 and 19. */
const SHIFT: ShiftLaw = {
  wholeRest: 8 * HOUR,
  mayDrive: ({ driven, worked, elapsed }) =>
    driven <= 13 * HOUR && worked <= 14 * HOUR && elapsed <= 16 * HOUR,
  isInBerthOnly: true,
  // Of a single driver, or of a team.
  isPair: (first, second) =>
    first.length + second.length >= 10 * HOUR || Math.min(first.length, second.length) >= 4 * HOUR,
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

const firstDriving = (
  log: Log,
  midnight: number,
  kind: Finding['kind'],
  isUnlawful: (minute: number) => boolean,
): Finding[] => {
  const end = Math.min(midnight + DAY, log.length)
  for (let minute = midnight; minute < end; minute++)
    if (isDriving(log[minute]) && isUnlawful(minute)) return [{ kind, at: minute, until: minute }]
  return []
}

/** Section 12: 13 hours of driving and 14 of work in a day. */
function dayFindings(log: Log, midnight: number): Finding[] {
  const [driven, worked] = [isDriving, isWork].map((counts) => countIn(log, midnight, midnight + DAY, counts))
  if (driven <= 13 * HOUR && worked <= 14 * HOUR) return []
  return firstDriving(
    log,
    midnight,
    'day',
    (minute) =>
      countIn(log, midnight, minute + 1, isDriving) > 13 * HOUR ||
      countIn(log, midnight, minute + 1, isWork) > 14 * HOUR,
  )
}

/** Section 14: 10 hours off duty in a day, in pieces of at least half an hour. */
function offDutyFindings(log: Log, midnight: number): Finding[] {
  const end = midnight + DAY
  if (end > log.length) return []
  let rested = 0
  for (let from = lastWork(log, midnight) + 1; from < end; from++) {
    const until = from + runFrom(log, from, isRest)
    if (until - from >= HOUR / 2) rested += Math.min(until, end) - Math.max(from, midnight)
    from = until
  }
  return rested >= 10 * HOUR ? [] : [{ kind: 'off duty', at: midnight, until: midnight }]
}

function lastWork(log: Log, before: number): number {
  let minute = before - 1
  while (minute >= 0 && isRest(log[minute])) minute--
  return minute
}

/** Section 25: a day off within the 14 days before. */
const dayOffFindings = (log: Log, midnight: number): Finding[] =>
  longestIn(log, midnight - 14 * DAY, midnight, isRest) >= DAY
    ? []
    : firstDriving(
        log,
        midnight,
        'day off',
        (minute) => longestIn(log, midnight - 14 * DAY, minute, isRest) < DAY,
      )
