import { isConfigTrue } from '../config/settings.ts'
import { dayDelta, setToMidnightTz } from '../core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE } from '../records/log/duty.ts'
import { BY_DRIVER, type ElogRow, RECORDED } from '../records/log/elogRow.ts'
import { isDateAOBRD } from './aobrd.ts'
import { type ChangeOptions, changeDay, type DrivingRight } from './changeDay.ts'
import { locateDuty } from './nameTown.ts'
import { goingOnAsSaid } from './plans/goingOnAsSaid.ts'
import { spliceDuty } from './plans/spliceDuty.ts'
import { type DayRow, dutyAt, planTo } from './rows/dayRows.ts'
import { dutyRow, type NewDuty, placedIn, truckAt } from './rows/dutyRow.ts'

type SplicedDuty = Omit<NewDuty, 'odometer' | 'eventstatus' | 'assetid' | 'lat' | 'lon'> & {
  /** The driver enters it in the duty edit screen. */
  manualEdit?: boolean
}

type Options = Pick<ChangeOptions, 'once' | 'alongside'> & {
  /** Changes the day's rows first, in the same transaction. */
  prepare?: (rows: DayRow[]) => DayRow[]
}

/** Puts a duty into its log day. Other duties give way to it. `located` resolves when its place has a name, maybe from the server. */
export async function layDutyOver(given: SplicedDuty, options: Options = {}) {
  const { moveType } = given
  const { prepare = (rows) => rows, ...changeOptions } = options
  const day = setToMidnightTz(given.starttime)
  const duty = dutyRow({
    ...given,
    // A special move has a row of its own: `spliceDuty` adds it.
    moveType: undefined,
    eventstatus: given.manualEdit ? BY_DRIVER : RECORDED,
    assetid: null,
  })
  let placed = duty
  const plan = (rows: ElogRow[]) => {
    const { odometer } = dutyAt(rows, dayDelta(day, 1)) ?? duty
    placed = { ...placedIn(rows, duty), assetid: truckAt(rows, given.starttime), odometer }
    const meant = goingOnAsSaid(rows, duty)
    const isOfDay = ({ logdate }: DayRow) => logdate === day
    const spliced = spliceDuty(prepare(meant.filter(isOfDay)), placed, moveType)
    return planTo(rows, [...spliced, ...meant.filter((row) => !isOfDay(row))])
  }
  const outcome = await changeDay(day, plan, {
    ...changeOptions,
    lastDay: dayDelta(day, 1),
    mayCutDriving: rightToDriving(day, given),
  })
  const located = outcome === 'changed' ? locateDuty(placed) : Promise.resolve()
  return { outcome, located }
}

function rightToDriving(day: number, { moveType, manualEdit }: SplicedDuty): DrivingRight | undefined {
  if (isDateAOBRD(day)) return 'AOBRD day'
  const isAllowedConveyance = moveType === IN_PERSONAL_CONVEYANCE && isConfigTrue('ALLOW_PC_TO_DRIVE')
  const isRecordedMove = moveType === IN_YARD_MOVE && !manualEdit
  return isRecordedMove || isAllowedConveyance ? 'special move' : undefined
}
