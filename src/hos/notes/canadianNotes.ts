import type { DayRow } from '../../elog/rows/dayRows.ts'
import type { DayMarks } from '../rules/dayMarks.ts'
import type { Rules } from '../rules/rules.ts'
import { withoutNotes } from './noteText.ts'

const DEFERRAL = /\|SOR\/2005-313 Section 16[^|]*\|/g
const FARM = /\|Agriculture Exemption[^|]*\|/g
const FARM_NOTE = '|Agriculture Exemption SOR/2005-313 Section 2(1)(a)(i)(ii) 2 or 3 axle farm exemption| '

/** Puts the Canadian notes of the day into a duty's `violation`, in front of its other text. */
export function withCanadianNotes(duty: DayRow, marks: DayMarks, rules: Rules): DayRow {
  const text = duty.violation ?? ''
  const noted = canadianText(text, marks, rules)
  return noted === text ? duty : { ...duty, violation: noted }
}

function canadianText(text: string, { deferredFrom, deferredTo }: DayMarks, rules: Rules): string {
  const rest = withoutNotes(text, DEFERRAL)
  const moved = deferredFrom ? `${deferredFrom} hours Deferred From` : `${deferredTo} hours Deferred To`
  if (deferredFrom || deferredTo)
    return `|SOR/2005-313 Section 16 Deferral of Daily Off-duty Time, ${moved}| ${rest}`
  if (!rules.build.agriculture) return rest
  const bare = withoutNotes(rest, FARM)
  return rules.isFarmTruck ? FARM_NOTE + bare : bare
}
