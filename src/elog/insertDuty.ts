import { isConfigTrue } from '../config/settings.ts'
import { setToMidnightTz } from '../core/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, type MoveType } from '../records/log/duty.ts'
import { BY_DRIVER, RECORDED } from '../records/log/elogRow.ts'
import { isDateAOBRD } from './aobrd.ts'
import { type ChangeOptions, changeDay, type DayChange, type DrivingRight } from './changeDay.ts'
import { locateDuty } from './nameTown.ts'
import { spliceDuty } from './plans/spliceDuty.ts'
import { planTo } from './rows/dayRows.ts'
import { dutyRow, type NewDuty, truckOf } from './rows/dutyRow.ts'

export type SplicedDuty = Omit<NewDuty, 'odometer' | 'reason' | 'eventstatus' | 'assetid'> & {
  /** By the driver, in the duty edit screen. */
  manualEdit?: boolean
}

/**
 * Places a duty into its log day, whatever lies there: rows give way as far as it covers them.
 */
export async function insertDuty(
  given: SplicedDuty,
  options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange> {
  const { moveType } = given
  const day = setToMidnightTz(given.starttime)
  const duty = dutyRow({
    ...given,
    // The duty row of a special move is plain: the move has a row of its own.
    moveType: undefined,
    eventstatus: given.manualEdit ? BY_DRIVER : RECORDED,
    assetid: truckOf(day),
  })
  const outcome = await changeDay(day, (rows) => planTo(rows, spliceDuty(rows, duty, moveType)), {
    ...options,
    mayCutDriving: rightToDriving(day, moveType),
  })
  if (outcome === 'changed') await locateDuty(duty, options)
  return outcome
}

function rightToDriving(day: number, moveType?: MoveType): DrivingRight | undefined {
  if (isDateAOBRD(day)) return 'AOBRD day'
  const isAllowedConveyance = moveType === IN_PERSONAL_CONVEYANCE && isConfigTrue('ALLOW_PC_TO_DRIVE')
  return moveType === IN_YARD_MOVE || isAllowedConveyance ? 'special move' : undefined
}
