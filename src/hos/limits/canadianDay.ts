import { CANADIAN_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { isDriving, isRest, isWork, lengthOf, runsOf, totalOf } from '../duties.ts'
import { type Finding, finding } from '../findings.ts'
import type { LogDay } from '../logDay.ts'

const SHORTEST_REST = 30 * MINUTE

/** Canada limits the calendar day beside the shift. Hours off duty can move from one day to the next. */
export function canadianDayFindings(log: LogDay): Finding[] {
  const workAndDriving = [...onDutyDay(log), ...drivingDay(log)]
  // What is missing today may still be rested.
  if (log.isToday) return workAndDriving
  return [...workAndDriving, ...unbrokenRest(log), ...offDutyDay(log)]
}

const toTomorrow = (hours: number) => (hours ? `${hours} hr deferred to tomorrow, ` : '')
const fromYesterday = (hours: number) => (hours ? `${hours} hr deferred from yesterday, ` : '')

function onDutyDay({ own, marks: { deferredFrom } }: LogDay): Finding[] {
  const hours = 14 + deferredFrom
  const rule = `${toTomorrow(deferredFrom)}${hours} Hour On Duty Day Violation`
  return firstBeyond(own, isWork, hours).map(({ duty }) =>
    finding(rule, CANADIAN_RULES, { start: duty.starttime, end: duty.endtime }),
  )
}

function drivingDay({ own, marks: { deferredFrom } }: LogDay): Finding[] {
  const hours = 13 + deferredFrom
  const rule = `${toTomorrow(deferredFrom)}${hours} Hour Driving Day Violation`
  return firstBeyond(own, isDriving, hours).map(({ duty, excess }) =>
    finding(rule, CANADIAN_RULES, { start: duty.endtime - excess, end: duty.endtime }),
  )
}

/** Driving that the hours on duty, of the shift and of the day, still allow. */
export function drivingWithinWork(
  { duties, own, marks: { deferredFrom } }: LogDay,
  shiftStart: number,
): number {
  const ofShift = duties.filter((duty) => isWork(duty) && duty.starttime >= shiftStart)
  return Math.min(
    14 * HOUR - totalOf(ofShift),
    (14 + deferredFrom) * HOUR - totalOf(own.filter(isWork)),
    (13 + deferredFrom) * HOUR - totalOf(own.filter(isDriving)),
  )
}

/** The driving that ends beyond so many hours of the day. */
function firstBeyond(duties: DayRow[], counts: (duty: DayRow) => boolean, hours: number) {
  let excess = -hours * HOUR
  for (const duty of duties) {
    if (counts(duty)) excess += lengthOf(duty)
    if (isDriving(duty) && excess > 0) return [{ duty, excess }]
  }
  return []
}

/** The day that defers keeps the rest of its ten hours in one piece. */
function unbrokenRest({ own, marks: { deferredFrom } }: LogDay): Finding[] {
  const hours = 10 - deferredFrom
  const rests = runsOf(own, isRest)
  if (!deferredFrom || rests.some((rest) => totalOf(rest) >= hours * HOUR)) return []
  const last = own.at(-1)!
  const [{ starttime }] = rests.find((rest) => rest.includes(last)) ?? [last]
  const rule = `Deferred Off-Duty time is not included in the mandatory ${hours} hours for Day 1`
  return [finding(rule, CANADIAN_RULES, { start: starttime, end: last.endtime })]
}

function offDutyDay({ own, marks: { deferredFrom, deferredTo } }: LogDay): Finding[] {
  const hours = 10 + (deferredTo || -deferredFrom)
  const rests = runsOf(own, isRest).filter((rest) => totalOf(rest) >= SHORTEST_REST)
  if (totalOf(rests.flat()) >= hours * HOUR) return []
  const moved = fromYesterday(deferredTo) || toTomorrow(deferredFrom)
  const rule = `${moved}${moved ? 'less' : 'Less'} than ${hours} Hours Off Duty Day Violation`
  return [finding(rule, CANADIAN_RULES, { start: own[0].starttime, end: own.at(-1)!.endtime })]
}
