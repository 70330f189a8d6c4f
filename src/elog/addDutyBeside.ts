import { changeDay, type DayChange } from './changeDay.ts'
import { locateDuty } from './nameTown.ts'
import { withDuty } from './plans/withDuty.ts'
import { planTo } from './rows/dayRows.ts'
import { dutyRow, type NewDuty } from './rows/dutyRow.ts'
import { specialMoveMatchUp } from './specialMoves.ts'

/** Adds a duty to its log day. If it only continues the duty before it, that row grows. */
export async function addDutyBeside(duty: NewDuty): Promise<DayChange> {
  const row = dutyRow(duty)
  // `withDuty` knows a duty's special move by their common start. Afterwards the moves follow the duty that has grown.
  const outcome = await changeDay(row.logdate, (rows) =>
    planTo(rows, specialMoveMatchUp(withDuty(specialMoveMatchUp(rows), row, duty.moveType))),
  )
  if (outcome === 'changed') await locateDuty(row)
  return outcome
}
