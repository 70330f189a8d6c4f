/*
 * Finds driving beyond the limits of a shift: past the end of its window, or after too many hours
 * of driving or work. Both ways take the shift of a duty from shiftStart and pass over a stretch
 * that begins while the driver is exempt. A computed check reports just the first stretch of the
 * day. The duties must be in order of time, since beyond adds them up as it goes.
 */
import { CANADIAN_RULES, US_RULES } from '../core/cycles.ts'
import { HOUR } from '../core/units.ts'
import { getAuthority } from '../elog/authority.ts'
import { covers, type DayRow } from '../elog/dayRows.ts'
import { isDriving, isWork, totalOf } from './duties.ts'
import { type Exempt, isExemptAt } from './exemptRanges.ts'
import { type Finding, finding, storedFindings } from './findings.ts'
import type { Pass } from './judge.ts'
import type { Limits } from './limits.ts'
import type { LogDay } from './logDay.ts'
import { pauseIn, type Shifts, shiftStart } from './shift.ts'

/** Driving after the end of the shift's window: the day's first. */
export function windowFindings(log: LogDay, { limits, exempt, shifts }: Pass): Finding[] {
  // While the agriculture exemption holds, nothing is computed anew. The text lacks the number of
  // hours that the rule's name below begins with.
  if (limits.country === US_RULES && log.rules.now.agExempt)
    return storedFindings(log, 'Hour Shift Violation', US_RULES)
  const driving = log.duties.filter((duty) => isDriving(duty) && isOnDay(duty.starttime, log))
  for (const duty of driving) {
    // If the window ends at 20:00, a drive from 19:00 to 21:00 breaks it from 20:00 on, and a
    // later drive from its own start.
    const start = Math.max(duty.starttime, windowEnd(duty, log, limits, shifts))
    if (start >= duty.endtime || isExemptAt(exempt, start)) continue
    const rule = `${limits.namedWindow} Hour Shift Violation`
    return [finding(rule, limits.country, { start, end: duty.endtime })]
  }
  return []
}

const isOnDay = (time: number, { day, nextDay }: LogDay) => time >= day && time < nextDay

function windowEnd(duty: DayRow, log: LogDay, limits: Limits, shifts: Shifts): number {
  // The span stops where the drive starts, so only pauses before it can move the end of the
  // window.
  const shift = { starttime: shiftStart(shifts, duty), endtime: duty.starttime }
  const pause = pauseIn(shift, log, limits, shifts)
  const end = shift.starttime + limits.window
  if (!log.rules.build.ogm) return end + pause

  // In the oil field, waiting at the well is left out, and in Canada each longer rest in the sleeper berth.
  const within = log.duties.filter((other) => covers(shift, other))
  const waited = totalOf(within.filter(({ authority }) => getAuthority(authority).waitTime))
  const slept = shifts.sleeperRests.filter((rest) => covers(shift, rest))
  // In Canada the sleeper rests replace the pause. Adding both would count the second rest of a
  // split twice.
  return end + waited + (limits.country === CANADIAN_RULES ? totalOf(slept) : pause)
}

export const drivingFindings = (log: LogDay, { limits, exempt, shifts }: Pass): Finding[] =>
  beyond(limits.driving, isDriving, log, exempt, shifts).map((stretch) =>
    finding(`${limits.driving} Hour Driving Violation`, limits.country, stretch),
  )

/** Canada: driving after 14 hours of work. */
export const onDutyFindings = (log: LogDay, { limits, exempt, shifts }: Pass): Finding[] =>
  beyond(14, isWork, log, exempt, shifts).map((stretch) =>
    finding('14 Hour On Duty Violation', limits.country, stretch),
  )

/** The day's first driving beyond so many hours of a shift. An exempt one begins the count anew. */
function beyond(
  hours: number,
  counts: (duty: DayRow) => boolean,
  log: LogDay,
  exempt: Exempt,
  shifts: Shifts,
): { start: number; end: number }[] {
  let shift: number | undefined
  // Stays negative while hours are left. With a limit of 11, drives of 6 and 7 hours lead to -5
  // and then 2, so the last 2 hours of the second drive are too much.
  let excess = -hours * HOUR
  for (const duty of log.duties) {
    const start = shiftStart(shifts, duty)
    if (start !== shift) excess = -hours * HOUR
    shift = start
    // Of a duty that reaches across the start of the shift, only the part behind it counts.
    if (counts(duty)) excess += duty.endtime - Math.max(duty.starttime, start)

    // The excess can be longer than the drive, from work or driving before it; then the whole
    // drive is too much.
    const begun = Math.max(duty.starttime, duty.endtime - excess)
    // Excess that began on another day is skipped but not forgotten, so the next drive of the same
    // shift is beyond the limit from its start.
    if (!isDriving(duty) || excess <= 0 || !isOnDay(begun, log)) continue
    if (!isExemptAt(exempt, begun)) return [{ start: begun, end: duty.endtime }]
    excess = -hours * HOUR
  }
  return []
}
