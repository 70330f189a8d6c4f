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
import { fillBlankCityStates } from '../minute/blankTowns.ts'
import { noteAwake } from '../minute/excessDriving.ts'
import { updateElog } from '../minute/minuteUpdate.ts'
import { shiftSummaries } from './summaryShift.ts'
import { isTodayReady } from './todayReady.ts'

const { after, isRunning } = ownTimers()

/** Whoever keeps something by days begins a new one. `last` is the one that the phone had begun before. */
export const dayBegan = signal<{ day: number; last: number }>()

/** A clock that ran ahead is right: it is this day again, and those that it had begun haven't come. */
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

/** After a sleep: the next round may be long in coming, and a log that ends before the sleep tells no hours. */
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

/** Begins the new log day, if there is one and the last is known. */
export async function processMidnight(): Promise<void> {
  if (isClockBehind()) return
  const today = todayMidnight()
  if (begunDays.lastDayBegun > today) goBackTo(today)
  const [newest] = eldSummaryObj.days
  if (newest && newest.RouteDay < today) summarise(today)

  // After a login and in safe mode no day counts as begun: there is none to end, but days may have been missed.
  const isFirstDay = !begunDays.lastDayBegun
  if (begunDays.lastDayBegun === today || midnight.isProcessing || !(newest || isFirstDay)) return
  midnight.isProcessing = true
  try {
    // First: a day that counts as begun isn't repaired again by an app that was killed.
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

/** Days on which the app didn't run get their duties. */
async function repairLog(today: number): Promise<void> {
  await logDownloaded()
  // Until driving that the phone slept through is cut, no day is repaired.
  await noteAwake()
  // What the driver did since midnight, he may have to say himself.
  await isTodayReady()
  // The running duty is known: the repair would have to guess it.
  await updateElog()
  // The oldest first: a rest goes on into the next day.
  for (let back = tuning.LOCAL_DAYS_BACK - 1; back >= 0; back--)
    await fillEldGaps(dayDelta(today, -back), { force: true })
}
