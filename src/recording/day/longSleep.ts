import { configNumber, storeSettings } from '../../config/settings.ts'
import { restoreDuty } from '../../config/snapshot/restoreState.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { isAssumed, said, saidAt } from '../../elog/rows/claim.ts'
import { type DayPlan, tellsTime } from '../../elog/rows/dayRows.ts'
import { isRestAssumed } from '../../records/log/duty.ts'
import { type ElogRow, ON_DUTY } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'

/**
 * The phone hasn't slept: its clock had leapt ahead, and is right again. A driver who was at work before the leap still was after it, until
 * he chose another duty.
 */
export async function undoLongSleep(now: number): Promise<void> {
  // The log tells whole minutes, and may end a little before the phone was last awake.
  const leaptAt = configNumber('SLEPT_SINCE') - 2 * MINUTE
  const plan = (rows: ElogRow[]): DayPlan => {
    const duties = rows.filter(tellsTime)
    const rests = duties.filter((row) => isAssumed(row) && row.starttime >= leaptAt)
    const before = duties[duties.indexOf(rests[0]) - 1]
    const wasAtWork = before && untold(before, rests.at(-1)!.endtime).status === ON_DUTY
    if (!wasAtWork) return NO_CHANGE
    // Nothing follows these rests: the driver's present duty fills their time.
    if (rests.at(-1) === duties.at(-1)) return { ...NO_CHANGE, deletes: rests }
    return { ...NO_CHANGE, updates: rests.map((row) => said({ ...row, status: ON_DUTY }, saidAt(row))) }
  }
  const outcome = await changeDay(dayDelta(now, -1), plan, { lastDay: dayDelta(now, 0), once: true })
  const isAtWork = isRestAssumed() && untold({ status: ON_DUTY, endtime: leaptAt }, now).isHisWord
  if (outcome === 'failed' || outcome === 'locked' || !isAtWork) return
  await storeSettings({ CURRENT_DUTY: ON_DUTY })
  restoreDuty()
}
