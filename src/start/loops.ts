/*
 * Keeps the app's recurring work going. Two tables pair each job with its period, and one routine
 * hands their rows to the shared timers. The tables start separately, since one of them needs a
 * driver. The jobs defined here keep nothing between rounds: they read the day, the page on top,
 * the duty or the settings when their time comes, so a change counts from the next round on.
 */
import { saveGpsPtsToFile } from '../backup/backupFiles.ts'
import { isCanadian } from '../config/facts/ruleChoices.ts'
import { configNumber } from '../config/settings.ts'
import { storeJobState } from '../config/snapshot/storeJobState.ts'
import { build } from '../core/build.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { topPage } from '../core/screen/pageStack.ts'
import { after, every } from '../core/timers.ts'
import { HOUR, MINUTE, SECOND } from '../core/units.ts'
import { cleanEndTimes } from '../elog/day/cleanEndTimes.ts'
import { missingCerts } from '../elog/day/missingCerts.ts'
import { updatePendingLocations } from '../elog/day/pendingLocations.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { queueAgain } from '../elog/wholeDays.ts'
import { startMotionTest } from '../engine/motionTest.ts'
import { getViolations, recalculateViolations } from '../hos/violations.ts'
import { findTrucksNearbyTimer } from '../link_wifi_ble/nearbyTrucks.ts'
import { checkDay } from '../recording/day/midnight.ts'
import { isTodayReady } from '../recording/day/todayReady.ts'
import { getUnassignedDrivingFromLocal } from '../recording/unidentified/unidentifiedDriving.ts'
import { motion } from '../records/engine/motion.ts'
import { duty } from '../records/log/duty.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { routeData } from '../records/work/routeData.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'

/** The first round comes after one period, unless `first` says when. */
type Loop = [name: string, period: number, run: () => unknown, first?: number]

/** Each tests for itself whether there is something to do. */
const LOOPS: Loop[] = [
  ['best server', 10 * MINUTE, getApiServer],
  ['settings of the server', 30 * MINUTE, () => loadMobileSettings()],
  ['state for the next run', 5 * MINUTE, () => storeJobState()],
  ['night display', 5 * MINUTE, () => notBuilt('checkForNight'), SECOND],

  ['violations of the shown day', 5 * MINUTE, () => getViolations(eLogData.currentLogDate)],
  ['return to today', MINUTE, returnToToday],
  ['places of the log', MINUTE, updatePendingLocations],
  ['ends of the log days', 30 * MINUTE, cleanEndTimes],
  ['days without certification', HOUR, missingCerts, 30 * SECOND],
  ['FMCSA data', 30 * SECOND, () => notBuilt('checkDataForFMCSA')],

  ['trucks nearby', 30 * MINUTE, () => findTrucksNearbyTimer(10)],
  ['engine device in range', MINUTE, () => notBuilt('checkForV2InRange'), SECOND],
  ['engine device in a fast truck', 15 * MINUTE, () => notBuilt('isThereBLEDevice')],
  ['engine link', MINUTE, () => notBuilt('connectToPluginNow'), 10 * SECOND],
  ['engine link without a driver', MINUTE, () => notBuilt('logged-out engine connection')],
  ['state of the engine link', 15 * SECOND, () => notBuilt('engine link display')],
  ['engine link over Wi-Fi Direct', 45 * SECOND, () => notBuilt('keepWDAlive')],
  ['engine link over Wi-Fi', 30 * SECOND, () => notBuilt('keepWFOnlyAlive')],
  ['change of truck', 30 * SECOND, () => notBuilt('change-vehicle prompt')],
  ['pairing over USB', MINUTE, () => notBuilt('checkPairingFromSerial')],
  ['moving without a driver', MINUTE, () => notBuilt('drivingNotLoggedIn')],

  ['stops of today', 5 * MINUTE, () => notBuilt('setAllRouteTimes')],
  ['engine data', 10 * MINUTE, () => notBuilt('uploadEngineData')],
  ['send queue', 15 * SECOND, () => notBuilt('uploadSendQueue')],
  ['events', MINUTE, () => notBuilt('uploadEventData')],

  ['log backup', HOUR, () => notBuilt('saveElogToFile'), 30 * SECOND],
  ['position backup', 30 * MINUTE, () => saveGpsPtsToFile()],
  ['old records', HOUR, () => notBuilt('cleanRecords'), MINUTE],
  ['size of the device log', HOUR, () => notBuilt('checkDiagSize')],
  ['old files', 4 * HOUR, () => notBuilt('removeOldTemporaryFiles'), SECOND],
]

/**
 * A function, not a constant, because the app may run over midnight: each round counts back from
 * the day it runs in. On 15 June it gives the midnight of 1 June.
 */
const twoWeeksAgo = () => dayDelta(todayMidnight(), -14)

/** What waits for somebody to be signed in. */
const LOOPS_OF_DRIVER: Loop[] = [
  ['day check', 30 * SECOND, checkDay],
  ['motion test', MINUTE, watchMotion, 20 * SECOND],
  ['violations of two weeks', 3 * HOUR, () => recalculateViolations(twoWeeksAgo())],
  ['whole log again', 6 * HOUR, () => queueAgain(twoWeeksAgo(), todayMidnight())],
  ['unidentified driving', 15 * MINUTE, findUnidentifiedDriving, MINUTE],
  ['past unidentified driving', 15 * MINUTE, () => notBuilt('updatePastUnidentifiedDriving'), 2 * MINUTE],
  ['driving of others', HOUR, () => notBuilt('getMissingDrivingRecsFromServer'), 30 * SECOND],
  ['manifests', 30 * MINUTE, () => notBuilt('getAllManifest'), SECOND],
  ['positions of the engine', 5 * HOUR, () => notBuilt('mergePeriodicToGPS'), 5 * MINUTE],
  ['Canadian power check', MINUTE, checkCanadianPower],
]

/**
 * Loading the module runs no job. Even after this call the earliest one comes a second later.
 */
export const startLoops = () => start(LOOPS)
/**
 * Nothing here tests the sign-in, so the caller must wait for it. The rounds read the duty and the
 * truck of whoever is signed in.
 */
export const startLoopsOfDriver = () => start(LOOPS_OF_DRIVER)

/**
 * A row with `first` gets two timers, and the early run comes on top of the regular ones. The
 * motion test, for example, runs after 20 seconds, then after 60, 120 and so on.
 */
function start(loops: Loop[]): void {
  for (const [name, period, run, first] of loops) {
    // `void` drops the promise, so the timer cannot tell when an asynchronous round has ended. A
    // job must bear being called again while its last round still goes on, and has to deal with
    // its own failures.
    every(name, period, () => void run())
    // The added word gives the single run a name of its own beside the repeating timer. A `first`
    // of 0 would count as none.
    if (first) after(`${name}, first`, first, () => void run())
  }
}

/** The home page always shows today, and so does a log page that nobody touches any more. */
function returnToToday(): void {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  // A setting of 0 turns the return off for the log page. With 10 minutes, a last tap 11 minutes
  // ago lets the page return, and one 9 minutes ago keeps the chosen day.
  const isLeft = minutes > 0 && Date.now() - motion.lastUserTap > minutes * MINUTE
  // The home page returns whatever the setting and the taps. Pages other than these two keep their
  // day.
  const returns = topPage() === 'home' || (topPage() === 'elogedit' && isLeft)
  // The comparison spares setting the same day again each minute. After midnight the shown day is
  // yesterday, so the next round moves it on.
  if (returns && eLogData.currentLogDate !== todayMidnight()) void setCurrentLogDate(todayMidnight())
}

async function watchMotion(): Promise<void> {
  // Only the waiting matters here; the result is not used.
  await isTodayReady()
  // The duty is read after the wait, as it may have changed meanwhile. In the sleeper berth no
  // test starts.
  if (duty.currentDuty !== SLEEPER) startMotionTest()
}

function findUnidentifiedDriving(): void {
  // While the page of that driving is open, the round is left out, and the next chance comes 15
  // minutes later. The truck is read at each round, so a change of truck counts from the next one.
  if (topPage() !== 'unassigneddriving') void getUnassignedDrivingFromLocal(routeData.routeTractorID)
}

function checkCanadianPower(): void {
  // A build for Canada passes whatever rules are chosen. In other builds the choice is asked for
  // anew each minute.
  if (build.canadaSpecific || isCanadian()) notBuilt('checkCanadianPowerMalfunction')
}
