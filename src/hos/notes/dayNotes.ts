import { type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import type { ExemptRange } from '../exemptions/agricultureRanges.ts'
import type { LogDay } from '../logDay.ts'
import { withAgricultureNotes } from './agricultureNotes.ts'
import { withCanadianNotes } from './canadianNotes.ts'
import { shortHaulNotes } from './shortHaulNotes.ts'

/** Gives each duty the notes of all exemptions that hold on the day. A second run changes nothing. */
export function withDayNotes(log: LogDay, ranges: ExemptRange[]): DayRow[] {
  const { marks, rules, countries } = log
  const rows = rules.build.agriculture && countries.us ? withAgricultureNotes(log.rows, ranges) : log.rows
  const withShortHaul = shortHaulNotes(log)
  return rows.map((row) => {
    if (!isDutyRow(row)) return row
    return withShortHaul(countries.canadian ? withCanadianNotes(row, marks, rules) : row)
  })
}
