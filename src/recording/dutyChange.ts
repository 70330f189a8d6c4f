import { configNumber, storeSettings } from '../config/settings.ts'
import { record } from '../core/record.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { said } from '../elog/rows/claim.ts'
import { placeAt } from '../elog/rows/dutyRow.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { getFeatureDataFromPlugin } from '../engine/iosix/featureStreams.ts'
import {
  clearMotionTimers,
  endOverdueDrive,
  startMotionTest,
  stopMotionTest,
} from '../engine/motion/motionTest.ts'
import { sleepNoticed } from '../engine/wishes.ts'
import { becameCoDriver } from '../location/coDriver.ts'
import { forgetWay } from '../location/motionSpeed.ts'
import { engineExtras } from '../location/post/postFields.ts'
import { countUntilStood } from '../location/track/gpsOdometer.ts'
import { getBackgroundPoint, setGPSConfig } from '../location/tracker.ts'
import { appState } from '../records/app/appState.ts'
import { engineTuning } from '../records/engine/engineTuning.ts'
import { duty, IN_PERSONAL_CONVEYANCE } from '../records/log/duty.ts'
import { DRIVING, type Duty, ON_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import { isTeamToday } from '../records/route/routeData.ts'
import { isClockBehind } from './clock/trustedClock.ts'
import { tellWhenClockIsRight } from './clock/waitingChanges.ts'
import { clockDeviceIn, clockDeviceOut } from './day/dayClock.ts'
import { isTodayReady } from './day/todayReady.ts'
import { beginOf, movedTo, type Running } from './minute/runningDuty.ts'
import { beginBreak, breakTaken, noteEndOfBreak } from './popup/takenBreak.ts'
import {
  type DutyChoice,
  isHisWord,
  isSamePresent,
  nextPresent,
  type Present,
  type PresentEvent,
  present,
  take,
} from './present.ts'
import { presentDuty, type TodaysChange, tellChange } from './todaysLog.ts'

const { after } = ownTimers()

/** `since`: as the setting `CURRENT_DUTY_SINCE` has it. */
type Stand = { doing: Present; since: number }

/** `pending`: how many changes the log hasn't answered yet. `lastLogged`: what the log has told last. */
const log = record<{ pending: number; lastLogged?: Stand }>(() => ({ pending: 0 }))

/** Since when the change counts, if not since this minute, and when the driver has said so, if not then. */
type Since = { at?: number; saidAt?: number }

/** The driver has tapped On Duty. */
export const wentToWork = signal()

/** Changes the duty. The screen shows it at once; it resolves when it is stored. */
export const setCurrentDuty = (to: Duty, choice: DutyChoice & Since = {}): Promise<TodaysChange> =>
  become({ duty: to, ...choice }, choice)

/** The only writer of what the driver does. If a certified day refuses the change, the screen shows again what was before. */
export async function become(event: PresentEvent, { at, saidAt }: Since = {}): Promise<TodaysChange> {
  // The phone may have slept. What the driver did meanwhile comes first.
  sleepNoticed.emit()
  if (!at && leavesWheel(event) && duty.currentDuty === DRIVING) endOverdueDrive()
  const was = present()
  const next = nextPresent(was, event, saidAt)
  if (isInTruck(next) && !isInTruck(was)) countUntilStood({ isAsleep: next.currentDuty === SLEEPER })
  if (isSamePresent(was, next)) {
    take(next)
    return 'unchanged'
  }

  if (log.pending++ === 0) log.lastLogged = { doing: was, since: configNumber('CURRENT_DUTY_SINCE') }
  const before = runningSince(at)
  // Also by a clock that is behind: then nobody else notes it.
  appState.lastAwakeAt = Date.now()
  take(next)
  const isNews = !('afterPause' in event) && next.currentDuty !== was.currentDuty
  const logged = tell(before, { at, saidAt, isSaid: isNews || isHisWord(event) })
  follow(was, next, logged)
  // Who taps Driving at the end of a halt still has to set off.
  if ('duty' in event) clearMotionTimers()
  if ('duty' in event && event.duty === ON_DUTY && !event.isNoticed) wentToWork.emit()
  // The driver has just stopped driving, or comes in his own car. Without this, the phone's speed on the last stretch would begin driving.
  if (leavesWheel(event)) forgetWay()
  after('upload of the duty that goes on', 10 * MINUTE, () => logUploadWanted.emit(GOES_ON))
  const outcome = await logged.finally(() => log.pending--)
  settle(outcome, { doing: next, since: before.row.starttime })
  return outcome
}

/** The change has its own upload. This one sends the ten minutes that follow. The carrier knows it by this name. */
const GOES_ON = { source: 'addNewDuty after a minute' }

const isInTruck = ({ currentDuty, moveType }: Present) =>
  currentDuty === DRIVING || moveType === IN_PERSONAL_CONVEYANCE || (currentDuty === SLEEPER && isTeamToday())

const leavesWheel = (event: PresentEvent) => 'duty' in event && event.duty !== DRIVING

/** If the log refuses several changes in a row, the screen goes back to what was before the first. */
function settle(outcome: TodaysChange, asked: Stand): void {
  if (outcome !== 'locked') log.lastLogged = asked
  else if (log.pending === 0 && isSamePresent(present(), asked.doing)) giveBack(log.lastLogged!, asked.doing)
}

/** Stores the new duty in the log, and in the settings, with which a killed app goes on. */
async function tell(
  before: Running,
  { at, isSaid, saidAt }: Since & { isSaid: boolean },
): Promise<TodaysChange> {
  const begun = runningSince(at)
  // After a pause, or as he leaves a yard, the driver goes on without having said so: what he said before still counts, also on the next day.
  const since = isSaid ? (saidAt ?? begun.row.starttime) : configNumber('CURRENT_DUTY_SINCE')
  const running = isSaid ? { ...begun, row: said(begun.row, since) } : begun
  const settings = storePresent(since)
  if (isClockBehind()) {
    void tellWhenClockIsRight(before, running)
    return 'no time'
  }
  if (!duty.todayIsReady) await isTodayReady(before)
  const [outcome] = await Promise.all([tellChange(before, running), settings])
  return outcome
}

/** No duty ends before it has begun, whatever a clock that has leapt tells. */
function runningSince(at?: number): Running {
  const running = presentDuty()
  if (!at) return running
  const { row, moveType } = movedTo(running, Math.max(at, beginOf(running)))
  // By now, his phone may be elsewhere.
  return { row: { ...row, ...placeAt(row.starttime) }, moveType, since: running.since }
}

const storePresent = (since: number) =>
  storeSettings({
    CURRENT_DUTY: duty.currentDuty,
    CURRENT_DUTY_COUNTS_AS: duty.countsAs,
    CHOSEN_DUTY: duty.chosenDuty,
    CHOSEN_DUTY_AT: duty.chosenAt,
    SPECIAL_MOVE_TYPE: duty.moveType,
    SPECIAL_MOVE_ORIGIN: duty.moveOrigin,
    TAKING_BREAK: Number(present().takingBreak),
    CURRENT_DUTY_SINCE: since,
    // After a sleep this is hours old. If the app ended now, the next run would take them for the driver's absence.
    LAST_TIME_IN_APP: Date.now(),
  })

function giveBack({ doing, since }: Stand, refused: Present): void {
  take(doing)
  void storePresent(since)
  follow(refused, doing, Promise.resolve('unchanged'))
}

function follow(was: Present, next: Present, logged: Promise<TodaysChange>): void {
  if (next.coDriverNotDriving && !was.coDriverNotDriving) becameCoDriver.emit()
  else if (next.currentDuty === SLEEPER) stopMotionTest()
  else startMotionTest()
  if (next.takingBreak && !was.takingBreak) void beginBreak()
  if (was.takingBreak && !next.takingBreak) breakTaken.emit('ends')
  if (was.takingBreak && next.currentDuty > SLEEPER) void noteEndOfBreak(logged)
  if (next.currentDuty !== was.currentDuty) goOver(was.currentDuty, next.currentDuty, logged)
}

function goOver(from: Duty, to: Duty, logged: Promise<TodaysChange>): void {
  const { getFeatureDataFromPluginToDriving, getFeatureDataFromPluginFromDriving } = engineTuning
  if (to === DRIVING && getFeatureDataFromPluginToDriving) getFeatureDataFromPlugin()
  if (from === DRIVING && getFeatureDataFromPluginFromDriving) getFeatureDataFromPlugin()
  // A phone that stands tells its next position minutes later, and one in the berth none.
  if (from <= SLEEPER) void getBackgroundPoint()
  void setGPSConfig({ p: engineExtras() })
  if (to > SLEEPER) void clockDeviceIn(logged.then((outcome) => outcome !== 'locked'))
  else void clockDeviceOut()
}
