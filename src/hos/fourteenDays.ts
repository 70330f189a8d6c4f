import { dayDelta } from '../core/clock.ts'
import { DAY_UNIX } from '../core/units.ts'
import { CANADIAN_RULES } from '../elog/cycleCountry.ts'
import { isDriving, isRest, lengthOf } from './duties.ts'
import { type Finding, finding } from './findings.ts'
import type { LogDay } from './logDay.ts'
import type { Pass } from './pass.ts'

const RULE = '14 Day Violation'

/** Canada: driving without 24 hours off duty, in one piece, in the last 14 days. */
export function dayOffFindings(log: LogDay, { limits }: Pass): Finding[] {
  if (limits.isAlberta) return []
  // What was found on the day itself stands: later the phone may lack the days before it.
  if (!log.isToday) return storedFindings(log)
  const duty = log.own.find(isDriving)
  if (!duty || !missesDayOff(log)) return []
  const stretch = { start: duty.starttime, end: duty.endtime, detail: ', Missing 24 hour break' }
  return [finding(RULE, CANADIAN_RULES, stretch)]
}

const storedFindings = ({ rows }: LogDay): Finding[] =>
  rows.flatMap(({ violation: desc, starttime: startViolation, endtime: endViolation }) =>
    desc?.startsWith(RULE) ? [{ desc, startViolation, endViolation, country: CANADIAN_RULES }] : [],
  )

export function missesDayOff({ day, history }: LogDay): boolean {
  const first = dayDelta(day, -14)
  const rests = history.filter((duty) => isRest(duty) && duty.starttime >= first)
  let run = 0
  const hasDayOff = rests.some((rest, index) => {
    const goesOn = index > 0 && rests[index - 1].endtime === rest.starttime
    run = lengthOf(rest) + (goesOn ? run : 0)
    return run >= DAY_UNIX
  })
  return rests.length > 0 && !hasDayOff
}
