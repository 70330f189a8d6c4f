// Who goes home and forgets to go off duty leaves a phone that may sleep for days. Nobody has told it what he did: it goes on
// as one that was off.
import { configNumber, storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { restoreDuty } from '../../config/snapshot/restoreState.ts'
import type { SettingKey } from '../../config/store/settingKeys.ts'
import { dutyAfterAbsence } from '../../config/store/settleSettings.ts'
import { DAY_UNIX, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { type DayPlan, tellsTime } from '../../elog/rows/dayRows.ts'
import { appState } from '../../records/app/appState.ts'
import { type ElogRow, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { untold } from '../../records/log/hisWord.ts'
import { forgetToday, isTodayReady } from './todayReady.ts'

export function endLongSleep(): void {
  const { lastAwakeAt } = appState
  if (getPeopleID() <= 0 || lastAwakeAt === 0 || Date.now() - lastAwakeAt < DAY_UNIX) return
  appState.lastAwakeAt = Date.now()
  const left = (key: SettingKey) => (key === 'LAST_TIME_IN_APP' ? lastAwakeAt : configNumber(key))
  void storeSettings({ ...dutyAfterAbsence(left), SLEPT_SINCE: lastAwakeAt })
  restoreDuty()
  forgetToday()
  void isTodayReady()
}

/** It was no sleep: the clock had leapt, and is right again. Who was at work just before still was, until he said otherwise. */
export async function undoLongSleep(now: number): Promise<void> {
  let isAtWork = false
  const plan = (rows: ElogRow[]): DayPlan => {
    const duties = rows.filter(tellsTime)
    const found = duties.findIndex(isFirstRest)
    // Where the clock was right again within the minute, none is left.
    const first = found < 0 && isAtLeap(duties.at(-1)?.endtime) ? duties.length : found
    const [work, next] = [duties[first - 1], duties.findIndex((row, place) => place > first && !isRest(row))]
    const rests = duties.slice(first, next < 0 ? undefined : next)
    if (!work || untold(work, duties[next]?.starttime ?? now).status <= SLEEPER) return NO_CHANGE
    isAtWork = next < 0
    if (isAtWork) return { ...NO_CHANGE, deletes: rests }
    return { ...NO_CHANGE, updates: rests.map((row) => ({ ...row, status: ON_DUTY })) }
  }
  const outcome = await changeDay(dayDelta(now, -1), plan, { lastDay: dayDelta(now, 0), once: true })
  if (outcome === 'failed' || outcome === 'locked' || !isAtWork) return
  await storeSettings({ CURRENT_DUTY: ON_DUTY })
  restoreDuty()
}

const isRest = ({ status }: ElogRow) => status === OFF_DUTY
const isFirstRest = (row: ElogRow) => isRest(row) && isAtLeap(row.starttime)
const isAtLeap = (time = 0) => Math.abs(time - configNumber('SLEPT_SINCE')) <= 2 * MINUTE
