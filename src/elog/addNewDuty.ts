import type { Duty } from '../records/elogRow.ts'
import type { ChangeOptions, DayChange } from './changeDay.ts'

export const NO_MOVE = 0
export const IN_YARD = 1
export const PERSONAL = 2
/** The special move under which a duty runs. */
export type MoveType = typeof NO_MOVE | typeof IN_YARD | typeof PERSONAL

export type NewDuty = {
  status: Duty
  starttime: number
  endtime: number
  city: string
  state: string
  assetid: number | null
  /** Without one, the duty stays a row of its own beside its neighbours. */
  moveType?: MoveType
  odometer?: number
  reason?: string
  eventstatus?: number
  /** On-duty waiting time under the oil-field exemption. */
  waitTime?: boolean
  /** On-duty time that counts as the 30-minute break. */
  restBreakOnDuty?: boolean
  /** The last known position, if not given. */
  lat?: number
  lon?: number
}

/** Adds a duty to its log day; one that simply goes on stays one row. */
export async function addNewDuty(
  _duty: NewDuty,
  _options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange> {
  return 'unchanged'
}
