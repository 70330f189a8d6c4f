// Who goes home and forgets to go off duty leaves a phone that may sleep for days. Nobody has told it what he did: it goes on
// as one that was off.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { restoreDuty } from '../../config/snapshot/restoreState.ts'
import { dutyAfterAbsence, dutyUntold } from '../../config/store/settleSettings.ts'
import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { type DayPlan, tellsTime } from '../../elog/rows/dayRows.ts'
import { appState } from '../../records/app/appState.ts'
import { duty } from '../../records/log/duty.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { forgetToday, isTodayReady } from './todayReady.ts'

export function endLongSleep(): void {
  const { lastAwakeAt } = appState
  if (getPeopleID() <= 0 || lastAwakeAt === 0 || Date.now() - lastAwakeAt < DAY_UNIX) return
  appState.lastAwakeAt = Date.now()
  const { currentDuty, moveType } = duty
  const left = { CURRENT_DUTY: currentDuty, SPECIAL_MOVE_TYPE: moveType, LAST_TIME_IN_APP: lastAwakeAt }
  void storeSettings(dutyAfterAbsence(left, Date.now()))
  restoreDuty()
  forgetToday()
  void isTodayReady()
}

/** It was no sleep: the clock had leapt, and is right again. Who was at work just before still is, unless he has said otherwise. */
export async function undoLongSleep(now: number): Promise<void> {
  if (duty.currentDuty !== OFF_DUTY) return
  const saidUntil = configNumber('CURRENT_DUTY_SINCE') + MINUTE
  const plan = (rows: ElogRow[]): DayPlan => {
    const rest = rows.findLast(tellsTime)
    const work = rows.findLast((row) => tellsTime(row) && row.endtime === rest?.starttime)
    if (!rest || !work || rest.starttime <= saidUntil) return NO_CHANGE
    const isAtWork = dutyUntold(work.status, now - work.endtime) > SLEEPER
    return isAtWork ? { ...NO_CHANGE, deletes: [rest] } : NO_CHANGE
  }
  const outcome = await changeDay(dayDelta(now, -1), plan, { lastDay: dayDelta(now, 0), once: true })
  if (outcome !== 'changed') return
  await storeSettings({ CURRENT_DUTY: ON_DUTY })
  restoreDuty()
}
