import { dutyUnder } from '../../elog/specialMoves.ts'
import { duty, IN_YARD_MOVE, MOVE_STATUS, type MoveType } from '../../records/log/duty.ts'
import { changeNow } from '../changeNow.ts'
import { presentDuty, type TodaysChange } from '../todaysLog.ts'

/** Yard moves run on duty, personal conveyance off duty. */
export const fitsDuty = (moveType: MoveType) =>
  !moveType || duty.currentDuty === dutyUnder(MOVE_STATUS[moveType])

/** The driver begins a special move, or ends it. One that doesn't fit his duty changes nothing. */
export async function saveManualMove(moveType: MoveType): Promise<TodaysChange> {
  if (!fitsDuty(moveType)) return 'unchanged'
  const before = presentDuty()
  Object.assign(duty, { moveType, moveTypeAuto: false, manualYardMove: moveType === IN_YARD_MOVE })
  return changeNow(before)
}
