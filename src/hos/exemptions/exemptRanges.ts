import { dayDelta } from '../../core/time/clock.ts'
import type { Span } from '../../elog/rows/dayRows.ts'
import type { LogDay } from '../logDay.ts'
import { notedSpans } from '../notes/agricultureNotes.ts'
import { cycleOf } from '../rules/cycleTable.ts'
import type { ExemptRange } from './agricultureRanges.ts'

/** The time that is exempt from one country's rules. */
export type Exempt = {
  /** The exempt ranges day by day, backwards from the judged day. */
  days: ExemptRange[][]
  /** The duties of the whole cycle that bear an exemption note. */
  noted: Span[]
}

const NOTHING: Exempt = { days: [], noted: [] }

/** Whether a violation that begins at that time is excused. */
export const isExemptAt = ({ days }: Exempt, time: number) =>
  (days[0] ?? []).some(({ startExempt, endExempt }) => startExempt <= time && time < endExempt)

export function usExempt(log: LogDay, days: ExemptRange[][]): Exempt {
  if (!log.rules.agriculture150) return { days, noted: [] }
  const first = dayDelta(log.day, 1 - (cycleOf(log.rules.cycle.us)?.days ?? 1))
  const duties = log.duties.filter(({ starttime }) => starttime >= first && starttime < log.nextDay)
  return { days, noted: notedSpans(duties) }
}

/** Canada exempts a farm truck for the whole day, unless the driver defers hours off duty. */
export function canadianExempt({ day, nextDay, marks, rules }: LogDay): Exempt {
  const isFarmDay = rules.build.agriculture && rules.isFarmTruck && !marks.deferredFrom && !marks.deferredTo
  if (!isFarmDay) return NOTHING
  const wholeDay = { startExempt: day, endExempt: nextDay, name: '', jobId: 0 }
  return { days: [[wholeDay]], noted: [{ starttime: day, endtime: nextDay }] }
}
