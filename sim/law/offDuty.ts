import { type Finding, findingAt } from './finding.ts'
import { DAY, HOUR, isRest, type Log, runFrom } from './log.ts'

const SHORTEST = HOUR / 2

/** Section 14: 10 hours off duty in a day, in pieces of at least half an hour. */
export function offDutyFindings(log: Log, midnight: number): Finding[] {
  const end = midnight + DAY
  if (end > log.length) return []
  // A rest over midnight is one piece.
  let from = midnight
  while (from > 0 && isRest(log[from - 1])) from--

  let rested = 0
  for (; from < end; from++) {
    const to = from + runFrom(log, from, isRest)
    if (to - from >= SHORTEST) rested += Math.min(to, end) - Math.max(from, midnight)
    from = to
  }
  return rested >= 10 * HOUR ? [] : [findingAt('off duty', midnight)]
}
