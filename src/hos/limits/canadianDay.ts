import { CANADIAN_RULES, US_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { type DayRow, overlap, type Span } from '../../elog/rows/dayRows.ts'
import { isDriving, isRest, isSleep, isWork, lengthOf, runsOf, spanOf, timeIn, totalOf } from '../duties.ts'
import { type Finding, finding } from '../findings.ts'
import type { LogDay } from '../logDay.ts'
import { countryAt } from '../rules/countries.ts'
import type { DayMarks } from '../rules/dayMarks.ts'
import type { Pass } from './pass.ts'
import { TEAM_REST } from './sleeperSplit.ts'

const SHORTEST_REST = 30 * MINUTE

/** Canada also limits the calendar day: 13 hours of driving, 14 of work, and 10 off duty, some of which can be deferred. */
export function canadianDayFindings(log: LogDay, { driving }: Pass): Finding[] {
  const workAndDriving = [...onDutyDay(log, driving), ...drivingDay(log, driving)]
  const isAbroad = [log.day, log.nextDay - 1].every((time) => countryAt(time, log.countries) === US_RULES)
  // Today's missing rest may still be taken. A driver who was in Canada only in the middle of the day rests by the US rules.
  if (log.isToday || isAbroad) return workAndDriving
  return [...workAndDriving, ...unbrokenRest(log), ...offDutyDay(log)]
}

const toTomorrow = (hours: number) => (hours ? `${hours} hr deferred to tomorrow, ` : '')
const fromYesterday = (hours: number) => (hours ? `${hours} hr deferred from yesterday, ` : '')

function onDutyDay({ own, marks: { deferredFrom } }: LogDay, driving: DayRow[]): Finding[] {
  const hours = 14 + deferredFrom
  const rule = `${toTomorrow(deferredFrom)}${hours} Hour On Duty Day Violation`
  return firstBeyond(own.filter(isWork), hours, driving).map(({ duty }) =>
    finding(rule, CANADIAN_RULES, { start: duty.starttime, end: duty.endtime }),
  )
}

function drivingDay({ own, marks: { deferredFrom } }: LogDay, driving: DayRow[]): Finding[] {
  const hours = 13 + deferredFrom
  const rule = `${toTomorrow(deferredFrom)}${hours} Hour Driving Day Violation`
  return firstBeyond(own.filter(isDriving), hours, driving).map(({ duty, excess }) =>
    finding(rule, CANADIAN_RULES, {
      start: Math.max(duty.starttime, duty.endtime - excess),
      end: duty.endtime,
    }),
  )
}

/** How long the driver may drive on by the calendar day's hours. Infinite if they last until midnight: then new ones come. */
export function untilDayIsUsedUp(log: LogDay): number {
  const { own, duties, nextDay, marks } = log
  const untilMidnight = nextDay - duties.at(-1)!.endtime
  const left = Math.min(
    (14 + marks.deferredFrom) * HOUR - totalOf(own.filter(isWork)),
    (13 + marks.deferredFrom) * HOUR - totalOf(own.filter(isDriving)),
    untilMidnight - owedRest(log),
  )
  return left < untilMidnight ? left : Number.POSITIVE_INFINITY
}

/** The day's first driving that ends after so many counted hours, and by how much. Empty if there is none. */
function firstBeyond(counted: DayRow[], hours: number, driving: DayRow[]) {
  const excessOf = ({ endtime }: Span) => timeIn(counted, 0, endtime) - hours * HOUR
  const duty = driving.find((piece) => excessOf(piece) > 0)
  return duty ? [{ duty, excess: excessOf(duty) }] : []
}

/** A day that defers 2 of its 10 hours off duty must have the other 8 in one piece. */
function unbrokenRest({ own, marks: { deferredFrom } }: LogDay): Finding[] {
  const hours = 10 - deferredFrom
  const rests = runsOf(own, isRest)
  if (!deferredFrom || rests.some((rest) => totalOf(rest) >= hours * HOUR)) return []
  const last = own.at(-1)!
  const [{ starttime }] = rests.find((rest) => rest.includes(last)) ?? [last]
  const rule = `Deferred Off-Duty time is not included in the mandatory ${hours} hours for Day 1`
  return [finding(rule, CANADIAN_RULES, { start: starttime, end: last.endtime })]
}

/** The hours off duty that the day asks for: 10, less those that it defers, or more by those that it makes up for. */
const restOf = ({ deferredFrom, deferredTo }: DayMarks) => 10 + deferredTo - deferredFrom

/**
 * The day's rest in pieces of at least `shortest`. A rest over midnight is one piece. On a past day the last rest of
 * the log counts at any length, as it may go on.
 */
function restedIn(
  { day, nextDay, isToday, duties }: LogDay,
  belongs: (duty: DayRow) => boolean,
  shortest: number,
): number {
  const goesOn = ({ endtime }: Span) => !isToday && endtime === duties.at(-1)!.endtime
  const rests = runsOf(duties, belongs).map(spanOf)
  const counted = rests.filter((rest) => lengthOf(rest) >= shortest || goesOn(rest))
  return timeIn(counted, day, nextDay)
}

/**
 * The rest that the day still lacks, in ms; 0 or less if it has enough. For two drivers who take turns, 8 hours in the
 * berth are enough. A driver who was exempt for a part of the day owes none.
 */
function owedRest(log: LogDay): number {
  const { day, nextDay, marks, rules } = log
  if (rules.exemptions.some((span) => overlap(span, { starttime: day, endtime: nextDay }))) return 0
  const owed = restOf(marks) * HOUR - restedIn(log, isRest, SHORTEST_REST)
  if (!rules.teamDays.includes(day)) return owed
  return Math.min(owed, (8 + marks.deferredTo) * HOUR - restedIn(log, isSleep, TEAM_REST))
}

function offDutyDay(log: LogDay): Finding[] {
  const { own, marks } = log
  const hours = restOf(marks)
  if (owedRest(log) <= 0) return []
  const { deferredFrom, deferredTo } = marks
  const moved = fromYesterday(deferredTo) + toTomorrow(deferredFrom)
  const rule = `${moved}${moved ? 'less' : 'Less'} than ${hours} Hours Off Duty Day Violation`
  return [finding(rule, CANADIAN_RULES, { start: own[0].starttime, end: own.at(-1)!.endtime })]
}
