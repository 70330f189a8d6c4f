import { isConfigTrue } from '../config/settings.ts'
import { setToMidnightTz } from '../core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE } from '../records/log/duty.ts'
import { BY_DRIVER, type ElogRow, RECORDED } from '../records/log/elogRow.ts'
import { isDateAOBRD } from './aobrd.ts'
import { type ChangeOptions, changeDay, type DrivingRight } from './changeDay.ts'
import { locateDuty } from './nameTown.ts'
import { spliceDuty } from './plans/spliceDuty.ts'
import { type DayRow, planTo } from './rows/dayRows.ts'
import { dutyRow, type NewDuty, placedIn, truckOf } from './rows/dutyRow.ts'

type SplicedDuty = Omit<NewDuty, 'odometer' | 'eventstatus' | 'assetid'> & {
  /** By the driver, in the duty edit screen. */
  manualEdit?: boolean
}

type Options = Pick<ChangeOptions, 'table' | 'once' | 'alongside'> & {
  /** What else becomes of the day, in the same change. */
  prepare?: (rows: DayRow[]) => DayRow[]
}

/**
 * Places a duty into its log day, whatever lies there: rows give way as far as it covers them. It is `located` later, which
 * may take the server's answer.
 */
export async function layDutyOver(given: SplicedDuty, options: Options = {}) {
  const { moveType } = given
  const { prepare = (rows) => rows, ...changeOptions } = options
  const day = setToMidnightTz(given.starttime)
  const duty = dutyRow({
    ...given,
    // The duty row of a special move is plain: the move has a row of its own.
    moveType: undefined,
    eventstatus: given.manualEdit ? BY_DRIVER : RECORDED,
    assetid: truckOf(day),
  })
  let placed = duty
  const plan = (rows: ElogRow[]) => {
    placed = given.lat ? duty : placedIn(rows, duty)
    return planTo(rows, spliceDuty(prepare(rows), placed, moveType))
  }
  const outcome = await changeDay(day, plan, {
    ...changeOptions,
    mayCutDriving: rightToDriving(day, given),
  })
  const located = outcome === 'changed' ? locateDuty(placed, { table: options.table }) : Promise.resolve()
  return { outcome, located }
}

function rightToDriving(day: number, { moveType, manualEdit }: SplicedDuty): DrivingRight | undefined {
  if (isDateAOBRD(day)) return 'AOBRD day'
  const isAllowedConveyance = moveType === IN_PERSONAL_CONVEYANCE && isConfigTrue('ALLOW_PC_TO_DRIVE')
  const isRecordedMove = moveType === IN_YARD_MOVE && !manualEdit
  return isRecordedMove || isAllowedConveyance ? 'special move' : undefined
}
