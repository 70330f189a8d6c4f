import { roundNextXMin } from '../core/time/clock.ts'
import { byStart, type DayRow } from '../elog/rows/dayRows.ts'
import { CERTIFIED, type ElogRow } from '../records/log/elogRow.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'
import { agricultureRanges, type ExemptRange } from './exemptions/agricultureRanges.ts'
import { canadianExempt, usExempt } from './exemptions/exemptRanges.ts'
import type { Finding } from './findings.ts'
import { type Today, todayOf } from './gauges/today.ts'
import { withHourlyRows } from './hourlyRows.ts'
import { judge } from './judge.ts'
import { owesBreak } from './limits/restBreak.ts'
import { isUpToDate, type LogDay, logDayOf } from './logDay.ts'
import { withDayNotes } from './notes/dayNotes.ts'
import { canadianLimits, usLimits } from './rules/allowances.ts'
import { isExemptThroughout, type Rules } from './rules/rules.ts'
import { trucksWay } from './track.ts'
import { withViolations } from './violationRows.ts'

/** What the rules of one or both countries say of a log day. */
export type Evaluation = {
  /** The day's rows as they should be: duties cut and noted, with their violations and hourly rows. */
  rows: DayRow[]
  violations: Finding[]
  /** The stretches of the day that are exempt as an agriculture haul. */
  exempt: ExemptRange[]
  /** When the first work of the present cycle began; 0 if there was none. */
  startOfCycle: number
  /** The driver must take a 30-minute break today, or has taken it. */
  owesBreak: boolean
  /** The hours left. Undefined for a past day, and while today's log lags behind the clock. */
  today: Today | undefined
}

/**
 * Judges a log day. `rows` are the day's own, those of the 14 days before it and of the days after it, sorted by start.
 * Nothing of a certified day changes: a past one answers undefined, today still tells the hours left.
 */
export function evaluate(
  day: number,
  rows: ElogRow[],
  track: GpsPoint[],
  rules: Rules,
  now: number,
): Evaluation | undefined {
  const stored = logDayOf(day, rows, track, rules, now)
  if (!stored.rows.some(({ status }) => status === CERTIFIED)) return evaluationOf(stored, rows)
  if (!stored.isToday) return undefined

  // A driver who certifies today at 18:00 has a rest until midnight in his log. Here it ends with the present minute.
  const passed = rows
    .filter(({ starttime }) => starttime <= now)
    .map((row) => ({ ...row, endtime: Math.min(row.endtime, roundNextXMin(now, 1)) }))
  return { ...evaluationOf(logDayOf(day, passed, track, rules, now), passed), rows: stored.rows }
}

function evaluationOf(stored: LogDay, rows: ElogRow[]): Evaluation {
  const { day, track, rules, now, countries, duties } = stored
  const isFarmHaul = countries.us && rules.build.agriculture
  const ranges = isFarmHaul ? agricultureRanges(day, trucksWay(track, duties), rules, now) : []
  const [exempt = []] = ranges
  const noted = withDayNotes(stored, exempt)
  const others = rows.filter(({ logdate }) => logdate !== day)
  const log = logDayOf(day, [...others, ...noted].sort(byStart), track, rules, now)

  const us = countries.us ? judge(log, usLimits(log), usExempt(log, ranges)) : undefined
  const canadian = countries.canadian ? judge(log, canadianLimits(log), canadianExempt(log)) : undefined
  const violations = [us, canadian].flatMap((judged) => judged?.violations ?? [])
  const isJudged = log.isComplete || (log.isToday && isExemptThroughout(rules))
  const judged = isJudged ? withViolations(noted, violations, track, rules.now) : noted
  return {
    rows: withHourlyRows(judged, track, rules.engineRecords),
    violations,
    exempt,
    startOfCycle: (us ?? canadian)?.pass.cycle.startedAt ?? 0,
    owesBreak: log.isToday && owesBreak(log),
    today: log.isToday && isUpToDate(log) ? todayOf(log, us, canadian) : undefined,
  }
}
