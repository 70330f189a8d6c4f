import { build } from '../../core/build.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { type DayRow, isDutyRow } from '../../elog/rows/dayRows.ts'
import { choicesOf, wasExempt } from '../rules/earlierChoices.ts'
import { currentRules } from '../rules/fromSettings.ts'

const NOTES = ['Short-Haul Exemption', 'Agriculture Exemption 395.1(k)', 'SC&RA Exemption 80 FR 34957']

/**
 * Whether the driver needed no log of his duties on that day. The log page, the officer's view, his paper and his file all ask this. `rows`:
 * those of the day, or of more days.
 */
export function isExemptDay(day: number, rows: DayRow[]): boolean {
  const duties = rows.filter((row) => row.logdate === day && isDutyRow(row))
  const isNoted = ({ reason }: DayRow) => NOTES.some((note) => reason.includes(note))
  const isClaimed = duties.length > 0 && duties.every(isNoted)
  return isClaimed || isDateAOBRD(day) || isAlwaysExempt(day) || wasExempt(day, rows)
}

/** Whether the driver had chosen an exemption that covers all of his days. */
function isAlwaysExempt(day: number): boolean {
  const { shortHaul100, shortHaul16, agriculture150 } = choicesOf(day) ?? currentRules(day)
  return !build.server40 && (shortHaul100 || shortHaul16 || agriculture150)
}
