import { CANADIAN_RULES } from '../../core/cycles.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { isRest, lengthOf } from '../duties.ts'
import { type Finding, finding, storedFindings } from '../findings.ts'
import { type LogDay, twoWeeksBefore } from '../logDay.ts'
import type { Pass } from './pass.ts'

const RULE = '14 Day Violation'

/** Canada: driving without 24 hours off duty, in one piece, in the last 14 days. */
export function dayOffFindings(log: LogDay, { driving: [duty] }: Pass): Finding[] {
  const isKnown = log.isToday || log.duties[0].starttime === twoWeeksBefore(log.day)
  // The phone may lack the first of the 14 days before an older day. What was found earlier stands.
  if (!isKnown) return storedFindings(log, RULE, CANADIAN_RULES)
  if (!duty || !missesDayOff(log, duty.starttime)) return []
  const stretch = { start: duty.starttime, end: duty.endtime, detail: ', Missing 24 hour break' }
  return [finding(RULE, CANADIAN_RULES, stretch)]
}

/** How long the driver may drive on today before he owes a day off. If the last one is about to be too old, that is until midnight. */
export function untilDayOff(log: LogDay): number {
  const { nextDay, duties } = log
  if (missesDayOff(log, nextDay)) return 0
  const isLastDay = missesDayOff({ ...log, day: nextDay }, nextDay)
  return isLastDay ? nextDay - duties.at(-1)!.endtime : Number.POSITIVE_INFINITY
}

/** Whether the driver has had no 24 hours off duty in the two weeks before the day, and on the day itself up to `until`. */
export function missesDayOff({ day, duties }: LogDay, until: number): boolean {
  const first = twoWeeksBefore(day)
  const rests = duties.filter((duty) => isRest(duty) && duty.starttime >= first && duty.starttime < until)
  let run = 0
  const hasDayOff = rests.some((rest, index) => {
    const goesOn = index > 0 && rests[index - 1].endtime === rest.starttime
    run = lengthOf(rest) + (goesOn ? run : 0)
    return run >= DAY_UNIX
  })
  return rests.length > 0 && !hasDayOff
}
