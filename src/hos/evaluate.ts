import { byStart, type DayRow } from '../elog/dayRows.ts'
import { CERTIFIED, type ElogRow } from '../records/elogRow.ts'
import type { GpsPoint } from '../records/gpsList.ts'
import { agricultureRanges } from './agricultureRanges.ts'
import { withDayNotes } from './dayNotes.ts'
import { canadianExempt, type ExemptRange, usExempt } from './exempt.ts'
import type { Finding } from './findings.ts'
import { withHourlyRows } from './hourlyRows.ts'
import { findingsOf, passOf } from './judge.ts'
import { canadianLimits, usLimits } from './limits.ts'
import { type LogDay, logDayOf } from './logDay.ts'
import { isExemptThroughout, type Rules } from './rules.ts'
import { canadianToday, type Today, usToday } from './today.ts'
import { withViolations } from './violationRows.ts'

/** What one or both countries' rules say of a log day. */
type Judgement = {
  violations: Finding[]
  /** Empty for any other day. */
  today: Today
  /** The first work of the cycle that holds the day; 0 without any. */
  startOfCycle: number
}

export type Evaluation = Judgement & {
  /** The day's rows as they should be: duties cut and noted, with their violations and hourly rows. */
  rows: DayRow[]
  /** Of the day itself. */
  exempt: ExemptRange[]
}

/**
 * Judges a log day, from its own rows, those of the 14 days before it and of the next one, by start time. Undefined for a
 * certified day: nothing of it changes.
 */
export function evaluate(
  day: number,
  rows: ElogRow[],
  track: GpsPoint[],
  rules: Rules,
  now: number,
): Evaluation | undefined {
  const stored = logDayOf(day, rows, track, rules, now)
  if (stored.rows.some(({ status }) => status === CERTIFIED)) return undefined

  const hasRanges = stored.countries.us && rules.build.agriculture
  const ranges = hasRanges ? agricultureRanges(day, track, rules, now) : []
  const noted = withDayNotes(stored, ranges[0] ?? [])
  const others = rows.filter(({ logdate }) => logdate !== day)
  const log = logDayOf(day, [...others, ...noted].sort(byStart), track, rules, now)

  const judgement = judge(log, ranges)
  const isJudged = log.isComplete || isExemptThroughout(rules)
  const judged = isJudged ? withViolations(noted, judgement.violations, track, rules.now) : noted
  return {
    ...judgement,
    rows: withHourlyRows(judged, track, rules.engineRecords),
    exempt: ranges[0] ?? [],
  }
}

function judge(log: LogDay, ranges: ExemptRange[][]): Judgement {
  const us = log.countries.us ? judgeUs(log, ranges) : undefined
  const canadian = log.countries.canadian ? judgeCanadian(log) : undefined
  return {
    violations: [...(us?.violations ?? []), ...(canadian?.violations ?? [])],
    today: { ...us?.today, ...canadian?.today },
    startOfCycle: (us ?? canadian)?.startOfCycle ?? 0,
  }
}

function judgeUs(log: LogDay, ranges: ExemptRange[][]): Judgement {
  const limits = usLimits(log.day, log.marks, log.rules)
  const pass = passOf(log, limits, usExempt(log, ranges, limits))
  const violations = findingsOf(log, pass)
  const today = log.isToday ? usToday(log, pass, violations) : {}
  return { violations, today, startOfCycle: pass.cycle.startedAt }
}

function judgeCanadian(log: LogDay): Judgement {
  const pass = passOf(log, canadianLimits(log.rules), canadianExempt(log))
  const today = log.isToday ? canadianToday(log, pass) : {}
  return { violations: findingsOf(log, pass), today, startOfCycle: pass.cycle.startedAt }
}
