import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { cleanEndTimes } from '../../elog/day/cleanEndTimes.ts'
import { checkForEmptyElog, fillEldGaps } from '../../elog/fillEldGaps.ts'
import { mayHaveEnded } from '../../engine/motion/motionTest.ts'
import { getViolations } from '../../hos/violations.ts'
import { phone } from '../../platform/phone.ts'
import { duty } from '../../records/log/duty.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { clockDeviceOut } from '../day/dayClock.ts'
import { isTodayReady } from '../day/todayReady.ts'
import { changeToday, minuteEnd, presentDuty, type TodaysChange } from '../todaysLog.ts'
import { noteAwake } from './awake.ts'
import { carryOn } from './runningDuty.ts'
import { withRunningNotes } from './runningNotes.ts'

const { after, cancel, every, isRunning } = ownTimers()

const TIMER = 'minute update'
/** After so long, whoever stopped the update has failed to start it again. */
const LONGEST_STOP = 5 * MINUTE

const update = record(() => ({ lastUpdateElog: 0 }))

/** Brings today's log up to the next whole minute. `loading`: the log isn't complete yet, and waits. */
export async function updateElog(): Promise<TodaysChange | 'loading'> {
  if (logLoading.downloadEldDay !== -1) return 'loading'
  await noteAwake()
  if (isClockBehind()) return 'no time'
  if (mayHaveEnded()) return 'loading'
  if (!duty.todayIsReady) {
    void isTodayReady()
    return 'loading'
  }
  const present = presentDuty()
  return changeToday(present.row.endtime, (rows) => withRunningNotes(carryOn(rows, present)), { once: true })
}

/** Keeps today's log up to date, from the next whole minute on. A phone without a log waits for the server's. */
export async function startUpdateElog(): Promise<void> {
  if (!(await checkForEmptyElog()) || isRunning(TIMER)) return
  after(TIMER, (minuteEnd() - Date.now()) % MINUTE, () => {
    runMinute()
    if (!isClockBehind()) void cleanEndTimes()
  })
}

export const stopUpdateElog = () => cancel(TIMER)

export function watchUpdateElog(): void {
  every('minute update watchdog', MINUTE, () => {
    // `isDue` also counts a clock that was set back.
    if (isDue(update.lastUpdateElog, LONGEST_STOP)) void startUpdateElog()
  })
}

function runMinute(): void {
  update.lastUpdateElog = Date.now()
  // Each run aims at the next whole minute. After a sleep, a timer with a fixed period would miss them.
  after(TIMER, minuteEnd() - Date.now(), runMinute)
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
