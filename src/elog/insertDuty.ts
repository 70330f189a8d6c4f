import { isConfigTrue } from '../config/settings.ts'
import { setToMidnightTz } from '../core/clock.ts'
import { IN_PERSONAL_CONVEYANCE } from '../records/log/duty.ts'
import { BY_DRIVER, RECORDED } from '../records/log/elogRow.ts'
import { isDateAOBRD } from './aobrd.ts'
import { type ChangeOptions, changeDay, type DayChange, NO_CHANGE } from './changeDay.ts'
import { locateDuty } from './nameTown.ts'
import { spliceDuty } from './plans/spliceDuty.ts'
import { planTo } from './rows/dayRows.ts'
import { dutyRow, type NewDuty, truckOf } from './rows/dutyRow.ts'

export type SplicedDuty = Omit<NewDuty, 'odometer' | 'reason' | 'eventstatus' | 'assetid'> & {
  /** By the driver, in the duty edit screen. */
  manualEdit?: boolean
}

/**
 * Places a duty into its log day, whatever lies there: rows give way as far as it covers them. `driving stands`:
 * recorded driving would have to give way, and nothing was changed.
 */
export async function insertDuty(
  given: SplicedDuty,
  options?: Pick<ChangeOptions, 'table'>,
): Promise<DayChange | 'driving stands'> {
  const { moveType } = given
  const day = setToMidnightTz(given.starttime)
  const duty = dutyRow({
    ...given,
    // The duty row of a special move is plain: the move has a row of its own.
    moveType: undefined,
    eventstatus: given.manualEdit ? BY_DRIVER : RECORDED,
    assetid: truckOf(day),
  })
  const cutsDriving =
    isDateAOBRD(day) || (moveType === IN_PERSONAL_CONVEYANCE && isConfigTrue('ALLOW_PC_TO_DRIVE'))

  let drivingStands = false
  const outcome = await changeDay(
    day,
    (rows) => {
      const spliced = spliceDuty(rows, { duty, moveType, cutsDriving })
      drivingStands = !spliced
      return spliced ? planTo(rows, spliced) : NO_CHANGE
    },
    options,
  )
  if (drivingStands) return 'driving stands'
  if (outcome === 'changed') await locateDuty(duty, options)
  return outcome
}
