import { getLastCity, getLastLAT, getLastLON, getLastState, getLastTimestamp } from '../config/signIn.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../core/clock.ts'
import { MINUTE } from '../core/units.ts'
import { type ChangeOptions, changeDay, type DayChange } from '../elog/changeDay.ts'
import { certifiedDays, type DayRow, isDutyRow, planTo } from '../elog/dayRows.ts'
import { dutyRow } from '../elog/dutyRow.ts'
import { nameTown } from '../elog/nameTown.ts'
import { getCityStateFromService } from '../places/locationText.ts'
import { duty } from '../records/duty.ts'
import type { ElogRow } from '../records/elogRow.ts'
import { routeData } from '../records/routeData.ts'
import { type Present, withoutFuture } from './runningDuty.ts'

/** `no time`: the phone's clock can't be right, and the log waits for it. */
export type TodaysChange = DayChange | 'no time'

/** Changes today's log, and yesterday's where a duty runs over midnight. `once`: it is asked for again each minute. */
export async function changeToday(
  plan: (rows: DayRow[]) => DayRow[],
  options: Pick<ChangeOptions, 'once'> = {},
): Promise<TodaysChange> {
  if (isClockBehind()) return 'no time'
  const today = todayMidnight()
  let begun: DayRow[] = []
  const planOpenDays = (rows: ElogRow[]) => {
    const certified = certifiedDays(rows)
    const open = rows.filter(({ logdate }) => logdate === today || !certified.has(logdate))
    const planned = plan(withoutFuture(open, minuteEnd()))
    begun = planned.filter((row) => isDutyRow(row) && row.rowid === undefined)
    return planTo(open, planned)
  }
  const outcome = await changeDay(dayDelta(today, -1), planOpenDays, { ...options, lastDay: today })
  if (outcome === 'changed') void nameTowns(begun)
  return outcome
}

async function nameTowns(begun: DayRow[]): Promise<void> {
  if (begun.length > 0) await getCityStateFromService(getLastLAT(), getLastLON())
  for (const duty of begun) await nameTown(duty)
}

/** The log is told up to here. */
export const minuteEnd = () => roundLastMin(Date.now()) + MINUTE

/** A tablet may boot with last week's date: the last position knows better. */
export const isClockBehind = () => Date.now() + MINUTE < getLastTimestamp()

/** The driver's duty as it is now. */
export function presentDuty(): Present {
  const endtime = minuteEnd()
  const row = dutyRow({
    status: duty.currentDuty,
    starttime: endtime - MINUTE,
    endtime,
    city: getLastCity().replaceAll("'", ''),
    state: getLastState().replaceAll("'", ''),
    assetid: routeData.routeTractorID,
    moveType: duty.moveType,
    eventstatus: duty.lastEventStatus,
    waitTime: duty.currentDutyWait,
    restBreakOnDuty: duty.currentDutyRestBreakOnDuty,
  })
  return { row, moveType: duty.moveType }
}
