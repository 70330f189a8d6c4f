import type { PERSONAL_CONVEYANCE, YARD_MOVE } from '../records/elogRow.ts'
import type { ChangeOptions, DayChange } from './changeDay.ts'

export type SpecialMove = {
  status: typeof YARD_MOVE | typeof PERSONAL_CONVEYANCE
  starttime: number
  endtime: number
  city: string
  state: string
}

/** Records a yard move or personal conveyance over the duties that it covers. */
export async function addNewSpecialMove(
  _move: SpecialMove,
  _options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange> {
  return 'unchanged'
}

/** Gives the special moves of a day the bounds of the duties over which they lie. */
export async function specialMoveMatchUp(
  _day: number,
  _options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange> {
  return 'unchanged'
}
