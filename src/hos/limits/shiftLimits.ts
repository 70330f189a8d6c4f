/*
 * Finds driving beyond a shift's window, its driving hours or its hours on duty, under the limits
 * of the country in the pass. Each check walks the day's driving in order, looks up the shift of
 * each piece and reports one stretch at most. Driving and work are counted over all duties of the
 * log, so a shift that began the day before is counted in full.
 */
import { US_RULES } from '../../core/cycles.ts'
import { HOUR } from '../../core/text/units.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { isDriving, isWork, timeIn } from '../duties.ts'
import { isExemptAt } from '../exemptions/exemptRanges.ts'
import { beyondLimit, type Finding, finding, storedFindings } from '../findings.ts'
import type { LogDay } from '../logDay.ts'
import type { Pass } from './pass.ts'
import { shiftAt } from './shifts.ts'
import { windowEnd } from './shiftWindow.ts'

/** The day's first driving after the end of its shift's window. */
export function windowFindings(log: LogDay, { limits, exempt, shifts, driving }: Pass): Finding[] {
  // While this exemption holds, nothing new is worked out, but what was found earlier stands.
  if (limits.country === US_RULES && log.rules.now.agExempt)
    return storedFindings(log, 'Hour Shift Violation', US_RULES)
  for (const duty of driving) {
    // With a window that ends at 10:00 PM, driving from 3:00 PM to 10:30 PM is a breach from 10:00
    // PM on.
    const start = Math.max(duty.starttime, windowEnd(shiftAt(duty, shifts), duty.starttime, limits))
    if (start >= duty.endtime || isExemptAt(exempt, start)) continue
    const rule = beyondLimit(limits.namedWindow, 'Shift')
    return [finding(rule, limits.country, { start, end: duty.endtime })]
  }
  return []
}

export const drivingFindings = (log: LogDay, pass: Pass): Finding[] =>
  beyond(pass.limits.driving, isDriving, log, pass).map((stretch) =>
    finding(beyondLimit(pass.limits.driving, 'Driving'), pass.limits.country, stretch),
  )

/** Canada: driving after 14 hours of work. */
export const onDutyFindings = (log: LogDay, pass: Pass): Finding[] =>
  beyond(pass.limits.onDuty, isWork, log, pass).map((stretch) =>
    finding(beyondLimit(pass.limits.onDuty, 'On Duty'), pass.limits.country, stretch),
  )

/** The day's first driving after so many counted hours of its shift. If that driving is exempt, the count begins anew behind it. */
function beyond(
  hours: number,
  counts: (duty: DayRow) => boolean,
  { duties }: LogDay,
  { exempt, shifts, driving }: Pass,
) {
  const counted = duties.filter(counts)
  let excusedAt = 0
  for (const duty of driving) {
    const since = Math.max(excusedAt, shiftAt(duty, shifts).starttime)
    const excess = timeIn(counted, since, duty.endtime) - hours * HOUR
    if (excess <= 0) continue
    // Driving from 6:00 AM to 7:30 PM exceeds 13 hours by 0:30, so the breach starts at 7:00 PM.
    // If work before this driving had already used up the hours, it starts with the driving.
    const start = Math.max(duty.starttime, duty.endtime - excess)
    if (!isExemptAt(exempt, start)) return [{ start, end: duty.endtime }]
    excusedAt = duty.endtime
  }
  return []
}
