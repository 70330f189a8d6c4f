import { beginOdometers } from '../../config/lookups/routeOdometers.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { tuning } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logDownloaded } from '../../elog/changeDay.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { checkForEmptyElog, fillEldGaps } from '../../elog/fillEldGaps.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { begunDays } from '../../records/log/begunDays.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import { beginRoute, routeData } from '../../records/route/routeData.ts'
import { isClockBehind } from '../clock/trustedClock.ts'
import { noteAwake } from '../minute/awake.ts'
import { fillBlankCityStates } from '../minute/blankTowns.ts'
import { updateElog } from '../minute/minuteUpdate.ts'
import { shiftSummaries } from './summaryShift.ts'
import { isTodayReady } from './todayReady.ts'

const { after, isRunning } = ownTimers()

/** A new log day has begun. `last` is the one that the phone had begun before. */
export const dayBegan = signal<{ day: number; last: number }>()

/** By a clock that ran ahead, the phone had begun days that haven't come yet. The clock is right now, and it is `day` again. */
export const dayCameBack = signal<{ day: number }>()

/** Now and at every midnight from now on. */
export async function processMidnightAndReset(): Promise<void> {
  after('midnight', dayDelta(Date.now(), 1) + SECOND - Date.now(), processMidnightAndReset)
  await processMidnight()
}

/** Every 30 seconds while somebody is signed in. A phone that slept over midnight learns of the new day here. */
export async function checkDay(): Promise<void> {
  if (motion.hardBrakingEvent && !isRunning(HARD_BRAKING)) after(HARD_BRAKING, 30 * SECOND, endHardBraking)
  if (!routeData.RouteID && !isClockBehind()) beginRoute(todayMidnight())
  await processMidnight()
}

/** Call it when the phone wakes. Until the next regular round, the log would end before the sleep, and the screen would show no hours. */
export async function catchUp(): Promise<void> {
  if (!(await checkForEmptyElog())) return
  await processMidnight()
  await updateElog()
}

const HARD_BRAKING = 'end of the hard-braking notice'

function endHardBraking(): void {
  motion.hardBrakingEvent = false
}

const midnight = record(() => ({ isProcessing: false }))

/** Begins the new log day, if there is one, and the phone has a summary of the last. */
export async function processMidnight(): Promise<void> {
  if (isClockBehind()) return
  const today = todayMidnight()
  if (begunDays.lastDayBegun > today) goBackTo(today)
  const [newest] = eldSummaryObj.days
  if (newest && newest.RouteDay < today) summarise(today)

  // After a sign-in and in safe mode no day counts as begun. There is none to end, but the log may lack days.
  const isFirstDay = !begunDays.lastDayBegun
  if (begunDays.lastDayBegun === today || midnight.isProcessing || !(newest || isFirstDay)) return
  midnight.isProcessing = true
  try {
    // The repair comes first. If the app is killed once the day counts as begun, nobody repairs the log again.
    await repairLog(today)
    if (isFirstDay) begunDays.lastDayBegun = today
    else await beginDay(today)
  } finally {
    midnight.isProcessing = false
  }
}

function goBackTo(today: number): void {
  begunDays.lastDayBegun = today
  beginRoute(today)
  eldSummaryObj.days = eldSummaryObj.days.filter(({ RouteDay }) => RouteDay <= today)
  dayCameBack.emit({ day: today })
}

function summarise(today: number): void {
  const now = { driver: getPeopleID(), isAOBRD: isConfigTrue('ALLOW_DRIVE_UPDATE') }
  eldSummaryObj.days = shiftSummaries(eldSummaryObj.days, today, now)
  eldSummaryObj.days[0].DriverEnteredVIN = routeData.driverEnteredVin
}

async function beginDay(today: number): Promise<void> {
  const last = begunDays.lastDayBegun
  begunDays.lastDayBegun = today
  if (routeData.RouteDate < today) beginRoute(today)
  beginOdometers()
  hearing.silences = []
  Object.assign(positionLoss, { locationErrorOdometerCumulativeTime: 0, locationErrorReport: 0 })
  if (configNumber('MOVE_TO_CURRENT_DAY_AT_MIDNIGHT') !== 0) void setCurrentLogDate(today)
  dayBegan.emit({ day: today, last })

  await fillBlankCityStates()
  await storeJobState()
}

/** Fills the days on which the app didn't run. */
async function repairLog(today: number): Promise<void> {
  await logDownloaded()
  // If the phone slept while the driver drove, this ends the driving. Until then no day is repaired.
  await noteAwake()
  // This may ask the driver what he did since midnight.
  await isTodayReady()
  // The running duty is known, and goes first. The repair would have to guess it.
  await updateElog()
  // The oldest day first: its rest goes on into the next one.
  for (let back = tuning.LOCAL_DAYS_BACK - 1; back >= 0; back--)
    await fillEldGaps(dayDelta(today, -back), { force: true })
}
