import { duty, IN_YARD_MOVE, type MoveType } from '../../records/log/duty.ts'
import { changeNow } from '../changeNow.ts'
import { noteAwake } from '../minute/excessDriving.ts'
import { fitsDuty, presentDuty, type TodaysChange } from '../todaysLog.ts'

/** The driver begins a special move, or ends it. One that doesn't fit his duty changes nothing. */
export async function saveManualMove(moveType: MoveType): Promise<TodaysChange> {
  // Driving that the phone slept through ends first, and at once.
  void noteAwake()
  if (!fitsDuty(moveType)) return 'unchanged'
  const before = presentDuty()
  Object.assign(duty, { moveType, moveTypeAuto: false, manualYardMove: moveType === IN_YARD_MOVE })
  return changeNow(before)
}
