import { dayDelta, roundNextXMin, todayMidnight } from '../core/clock.ts'
import { after, cancel, every, isRunning } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { checkForEmptyElog, fillEldGaps, hasSleptWhileDriving } from '../elog/fillEldGaps.ts'
import { getViolations } from '../hos/violations.ts'
import { phone } from '../platform/phone.ts'
import { duty } from '../records/duty.ts'
import { eLogData } from '../records/eLogData.ts'
import { SLEEPER } from '../records/elogRow.ts'
import { logLoading } from '../records/logLoading.ts'
import { clockDeviceOut } from './dayClock.ts'
import { checkForExcessDriving } from './excessDriving.ts'
import { carryOn } from './runningDuty.ts'
import { withRunningNotes } from './runningNotes.ts'
import { isTodayReady } from './todayReady.ts'
import { changeToday, isClockBehind, presentDuty, type TodaysChange } from './todaysLog.ts'

const TIMER = 'minute update'

/** Brings today's log up to the next whole minute. `loading`: the log isn't complete yet, and waits. */
export async function updateElog(): Promise<TodaysChange | 'loading'> {
  if (logLoading.downloadEldDay !== -1) return 'loading'
  if (isClockBehind()) return 'no time'
  if (!duty.todayIsReady) {
    void isTodayReady()
    return 'loading'
  }
  if (hasSleptWhileDriving()) await checkForExcessDriving()
  const present = presentDuty()
  return changeToday((rows) => withRunningNotes(carryOn(rows, present)), { once: true })
}

/** Keeps today's log up to date, from the next whole minute on. A phone without a log waits for the server's. */
export async function startUpdateElog(): Promise<void> {
  if (isRunning(TIMER) || !(await checkForEmptyElog()) || isRunning(TIMER)) return
  after(TIMER, roundNextXMin(Date.now(), 1) - Date.now(), () => {
    every(TIMER, MINUTE, runMinute)
    runMinute()
  })
}

export const stopUpdateElog = () => cancel(TIMER)

/** Whoever stopped the update may have been kept from starting it again. */
export const watchUpdateElog = () => every('minute update watchdog', 5 * MINUTE, startUpdateElog)

function runMinute(): void {
  // The phone stays awake until the minute is stored.
  if (phone.backgroundPosition) void phone.backgroundPosition.runTask(tellMinute)
  else void tellMinute()
}

async function tellMinute(): Promise<void> {
  if (duty.currentDuty <= SLEEPER) void clockDeviceOut()
  const outcome = await updateElog()
  if (outcome === 'loading' || outcome === 'no time') return
  const today = todayMidnight()
  await fillEldGaps(today)
  if (eLogData.currentLogDate === today) void getViolations(today)
  after('repair of yesterday', 3 * SECOND, () => fillEldGaps(dayDelta(today, -1)))
}
