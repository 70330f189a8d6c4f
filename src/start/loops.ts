import { configNumber } from '../config/settings.ts'
import { storeJobState } from '../config/storeJobState.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { modalDisplay, modalHideTry } from '../core/screen/busy.ts'
import { topPage } from '../core/screen/pageStack.ts'
import { after, every } from '../core/timers.ts'
import { HOUR, MINUTE, SECOND } from '../core/units.ts'
import { cleanEndTimes } from '../elog/day/cleanEndTimes.ts'
import { missingCerts } from '../elog/day/missingCerts.ts'
import { updatePendingLocations } from '../elog/day/pendingLocations.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { queueAgain } from '../elog/wholeDays.ts'
import { getViolations, recalculateViolations } from '../hos/violations.ts'
import { checkDay } from '../recording/midnight.ts'
import { getUnassignedDrivingFromLocal } from '../recording/unidentifiedDriving.ts'
import { eLogData } from '../records/eLogData.ts'
import { motion } from '../records/motion.ts'
import { routeData } from '../records/routeData.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'

/** Each tests for itself whether there is something to do. The first round comes after one period. */
const LOOPS: [name: string, period: number, run: () => unknown][] = [
  ['best server', 10 * MINUTE, getApiServer],
  ['settings of the server', 30 * MINUTE, () => loadMobileSettings()],
  ['violations of the shown day', 5 * MINUTE, () => getViolations(eLogData.currentLogDate)],
  ['return to today', MINUTE, returnToToday],
  ['places of the log', MINUTE, updatePendingLocations],
  ['ends of the log days', 30 * MINUTE, cleanEndTimes],
  ['days without certification', HOUR, missingCerts],
  ['state for the next run', 5 * MINUTE, () => storeJobState()],
  ['FMCSA data', 30 * SECOND, () => notBuilt('checkDataForFMCSA')],
  ['night display', 5 * MINUTE, () => notBuilt('checkForNight')],
  ['engine link', MINUTE, () => notBuilt('connectToPluginNow')],
  ['engine data', 10 * MINUTE, () => notBuilt('uploadEngineData')],
  ['stops of today', 5 * MINUTE, () => notBuilt('setAllRouteTimes')],
  ['log backup', HOUR, () => notBuilt('saveElogToFile')],
  ['position backup', 30 * MINUTE, () => notBuilt('saveGpsPtsToFile')],
  ['old records', HOUR, () => notBuilt('cleanRecords')],
  ['moving without a driver', MINUTE, () => notBuilt('drivingNotLoggedIn')],
]

export function startLoops(): void {
  for (const [name, period, run] of LOOPS) every(name, period, () => void run())
  after('days without certification, first', 30 * SECOND, missingCerts)
}

/** What waits for somebody to be signed in. */
const LOOPS_OF_DRIVER: typeof LOOPS = [
  ['day check', 30 * SECOND, checkDay],
  ['violations of two weeks', 3 * HOUR, judgeTwoWeeks],
  ['whole log again', 6 * HOUR, () => queueAgain(dayDelta(todayMidnight(), -14), todayMidnight())],
  ['unidentified driving', 15 * MINUTE, () => getUnassignedDrivingFromLocal(routeData.routeTractorID)],
]

export function startLoopsOfDriver(): void {
  for (const [name, period, run] of LOOPS_OF_DRIVER) every(name, period, () => void run())
}

async function judgeTwoWeeks(): Promise<void> {
  modalDisplay('Processing rules . . .', 25 * SECOND)
  await recalculateViolations(dayDelta(todayMidnight(), -14))
  modalHideTry()
}

/** A log page that nobody touches shows today again. */
async function returnToToday(): Promise<void> {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  const isLeft = minutes > 0 && Date.now() - motion.lastUserTap > minutes * MINUTE
  if (isLeft && topPage() === 'home' && eLogData.currentLogDate !== todayMidnight())
    await setCurrentLogDate(todayMidnight())
}
