/*
 * What the driver does now is one record: duty, special move, seat and break (`present.ts`). Only `become` changes it. Folders that
 * notice something (the truck moves, a yard is near, the carrier names a co-driver) tell it by a signal.
 *
 * The duty that the driver chose last is kept beside it (`records/log/hisWord.ts`). From that follows which duty comes after driving, and
 * what he did while the app was off, or the phone slept for a day. A rest that he hasn't chosen is only assumed (`elog/rows/claim.ts`), and
 * ends when his truck moves. The driver is asked what only he can tell: what he did if nobody listened for long while he was at work, or his truck
 * has moved meanwhile (`day/askUntold.ts`); and who drives next, when he is at work beside a co-driver who has stopped (`moves/seat.ts`).
 *
 * While the phone's clock is behind the last minute of the log, log and rules wait (`clock/trustedClock.ts`).
 * Changes made meanwhile wait in the settings (`waitingChanges.ts`).
 *
 * `required/` lists the fields that the shown day lacks. A manifest page calls `checkDataForFMCSA` when it closes. The log page calls
 * `pauseMissingCheck` when it opens.
 *
 * `unidentified/stretches.ts` finds driving that the driver's log doesn't explain. The mark `covered` in the engine's records is for the
 * truck's next driver (`coverage.ts`). Only the carrier knows what other drivers drove: `serverRecords.ts` fetches that, every hour, before a
 * review, once more when the day is over, and for two weeks when he comes from another phone.
 */

import { watch } from 'vue'
import { databaseKeepsFailing } from '../config/db.ts'
import { noteSilence } from '../config/facts/silences.ts'
import { isFromZero } from '../config/lookups/odometerReadings.ts'
import { truckChanged, truckLeft } from '../config/lookups/routeVehicle.ts'
import { storeMissedSettings, storeSettings } from '../config/settings.ts'
import { getPeopleID, isSignedIn } from '../config/signIn.ts'
import { type LastRun, settingsLoaded } from '../config/store/loadSettings.ts'
import type { Folder } from '../core/folder.ts'
import { holdsInMemory } from '../core/heldInMemory.ts'
import { record } from '../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { logChanged } from '../elog/changeDay.ts'
import { dayLoaded } from '../elog/day/shownDay.ts'
import { checkForEmptyElog } from '../elog/fillEldGaps.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { heardAnew } from '../engine/motion/guessedDrives.ts'
import { dutyAfterDriving, startMotionTest } from '../engine/motion/motionTest.ts'
import { isTruckMoving, phoneSpeed } from '../engine/motion/speeds.ts'
import { dutyWished, endOfMoveWished, minutesWished, sleepNoticed } from '../engine/wishes.ts'
import { holdRulesWhile, judgeTodayIfOld } from '../hos/violations.ts'
import { cableNoticed, colleagueNoticed } from '../location/coDriver.ts'
import { noticeYard, yardNoticed } from '../location/stops/yard.ts'
import { locationFailed } from '../location/tracker.ts'
import { duty, NO_MOVE } from '../records/log/duty.ts'
import { DRIVING, SLEEPER } from '../records/log/elogRow.ts'
import { SHORTEST_PAUSE } from '../records/log/pause.ts'
import { setDrives } from '../records/log/unassignedDriving.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { BY_HIMSELF, getCurrentOdometer, isTeamToday, routeData } from '../records/route/routeData.ts'
import { clockFellBehind, isClockBehind } from './clock/trustedClock.ts'
import { resumeWaitingChanges } from './clock/waitingChanges.ts'
import { askAboutClock } from './clock/wrongClock.ts'
import { lookBackFrom, lookBackLater, standOfTruck, withdrawQuestion } from './day/askUntold.ts'
import { clockDeviceIn, closeLeftClock, storeClockedDays } from './day/dayClock.ts'
import { countAsLogged, learnLastOdometer, learnOdometer } from './day/loggedOdometers.ts'
import { checkDay, dayBegan, processMidnightAndReset } from './day/midnight.ts'
import { forgetToday, isTodayReady, silenceFound } from './day/todayReady.ts'
import { become, setCurrentDuty, wentToWork } from './dutyChange.ts'
import { reportFailingDatabase } from './failingDatabase.ts'
import { endPause, noteAwake, noteMotion } from './minute/awake.ts'
import { startUpdateElog, updateElog, watchUpdateElog } from './minute/minuteUpdate.ts'
import { getTotalPCOdometerForDay } from './moves/personalConveyance.ts'
import {
  askWhoDrives,
  endRoleAfterNight,
  followCable,
  followColleague,
  withdrawSeatQuestion,
} from './moves/seat.ts'
import { followYard } from './moves/yardMove.ts'
import { hideCurrentDutyPopup } from './popup/dutyPopup.ts'
import { setLocationError } from './popup/locationError.ts'
import { checkDataForFMCSA } from './required/requiredData.ts'
import { checkCanadianPowerMalfunction } from './unidentified/canadianChecks.ts'
import { updatePastUnidentifiedDriving } from './unidentified/missedDriving.ts'
import { findUnidentifiedDriving } from './unidentified/unidentifiedDriving.ts'

const { every } = ownTimers()

const lastRun = record(() => ({ endedAt: 0 }))

/** Only the carrier knows what a co-driver's phone hears of the truck, and what driving his log explains. */
const learnFromOthers = () => (isTeamToday() || isFromZero(routeData.routeODEnd ?? 0)) && learnOdometer()

export default {
  pages: { missingdata: () => import('./required/MissingDataPage.vue') },
  listen() {
    settingsLoaded.on(goOnFrom)
    watch(getPeopleID, beginWithNextDriver, { flush: 'sync' })
    databaseKeepsFailing.on(() => reportFailingDatabase())
    // The phone may have been full, and stores the duty's row only now. The settings must follow, because a restart goes on with them.
    logChanged.on(() => storeMissedSettings())
    dayLoaded.on(() => getTotalPCOdometerForDay())
    dayLoaded.on(checkDataForFMCSA)
    clockFellBehind.on(askAboutClock)
    holdRulesWhile(isClockBehind)
    locationFailed.on(setLocationError)
    truckLeft.on(endDriveThere)
    watch(() => duty.currentDuty, learnFromOthers)
    truckChanged.on(() => !routeData.routeODEnd && void countAsLogged().then(() => learnOdometer()))
    dayBegan.on(({ last }) => void learnLastOdometer(last))
    // Another phone may have been his yesterday.
    silenceFound.on(() => void learnLastOdometer(dayDelta(todayMidnight(), -1)))
    holdsInMemory(storeClockedDays)
    cableNoticed.on(followCable)
    colleagueNoticed.on(followColleague)
    wentToWork.on(() => void askWhoDrives())
    // A phone that stands tells its next position minutes later, and may sleep before that.
    wentToWork.on(() => noticeYard(phoneSpeed()))
    yardNoticed.on((yard) => void followYard(yard))
    // The new day's route may have no yard here, and a phone that lies still tells no position.
    dayBegan.on(() => noticeYard())
    dutyWished.on(({ to, ...choice }) => void setCurrentDuty(to, { ...choice, isNoticed: true }))
    // An open duty pop-up would hide the hours during the whole drive.
    dutyWished.on(({ to }) => to === DRIVING && hideCurrentDutyPopup())
    minutesWished.on(() => void updateElog())
    sleepNoticed.on(noteAwake)
    silenceFound.on(lookBackLater)
    heardAnew.on(lookBackFrom)
    endOfMoveWished.on(() => void become({ move: NO_MOVE, isNoticed: true }))
  },
  loops: [[30 * SECOND, checkDataForFMCSA]],
  startWithDriver() {
    // The driver may have signed in long after the app started, and his working day has ended meanwhile.
    void closeLeftClock(lastRun.endedAt)
    resumeWaitingChanges(lastRun.endedAt)
    void processMidnightAndReset()
    endRoleAfterNight()
    if (routeData.seatSaidBy !== BY_HIMSELF) void askWhoDrives()
    if (duty.currentDuty > SLEEPER) void clockDeviceIn()
    void keepLog()
  },
  driverLoops: [
    [30 * SECOND, checkDay],
    [MINUTE, endRoleAfterNight],
    [MINUTE, watchMotion],
    [15 * MINUTE, findUnidentifiedDriving, MINUTE],
    [15 * MINUTE, updatePastUnidentifiedDriving, 2 * MINUTE],
    [MINUTE, checkCanadianPowerMalfunction],
    [HOUR, learnOdometer, 30 * SECOND],
    [15 * MINUTE, learnFromOthers],
  ],
} satisfies Folder

function goOnFrom({ lastTimeInApp, hasDriven }: LastRun): void {
  void closeLeftClock(lastTimeInApp)
  lastRun.endedAt = lastTimeInApp
  endPause(lastTimeInApp, lastPosition, getCurrentOdometer())
  if (lastTimeInApp && isDue(lastTimeInApp, SHORTEST_PAUSE)) {
    noteSilence({ from: lastTimeInApp, until: Date.now(), hasDriven, stand: standOfTruck() })
    // Both in one write. Else a run of some seconds would leave neither this silence nor a new one.
    if (isSignedIn()) void storeSettings({ LAST_TIME_IN_APP: Date.now() })
  }
  watchUpdateElog()
  every('motion state', 30 * SECOND, noteMotion)
}

async function keepLog(): Promise<void> {
  await watchMotion()
  void startUpdateElog()
  // The hours left don't wait for the next whole minute.
  if (await checkForEmptyElog()) await updateElog()
  void judgeTodayIfOld()
  logUploadWanted.emit({ source: 'In Startup' })
}

/** A driver may name his next truck before his log has ended the drive in the last one. */
function endDriveThere(): void {
  if (duty.currentDuty !== DRIVING || isTruckMoving()) return
  const { duty: to, isChosen } = dutyAfterDriving()
  void setCurrentDuty(to, { isChosen, isNoticed: true })
}

/** While the driver is in the sleeper berth, a moving truck is somebody else's drive. */
async function watchMotion(): Promise<void> {
  await isTodayReady()
  if (duty.currentDuty !== SLEEPER) startMotionTest()
}

/** Nothing of the last driver stays. The new one's duty comes with his sign-in. */
function beginWithNextDriver(): void {
  withdrawQuestion()
  withdrawSeatQuestion()
  setDrives([])
  forgetToday()
}
