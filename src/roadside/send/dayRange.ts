import { calendarOf, instantOf } from '../../core/time/clock.ts'
import type { DayRange } from '../../eldfile/load/load.ts'
import type { PickedDate } from '../../platform/handset/dialogs.ts'

/** The log can be sent from this many months back. */
const MONTHS = 6

/** The range with a new first or last day. If first would come after last, the other one moves along. */
export function withPicked(
  range: DayRange,
  changed: keyof DayRange,
  picked: PickedDate,
  today: number,
): DayRange {
  const { year, month, day: date } = calendarOf(today)
  const earliest = instantOf({ year, month: month - MONTHS, day: date })
  const day = Math.min(Math.max(instantOf(picked), earliest), today)
  return changed === 'firstDay'
    ? { firstDay: day, lastDay: Math.max(day, range.lastDay) }
    : { firstDay: Math.min(day, range.firstDay), lastDay: day }
}
