// The motion test: looks every 10 s whether the truck moves, and begins and ends driving.

import { movingEngineMph } from '../../config/facts/drivingSpeeds.ts'
import { dutySince } from '../../config/facts/dutySince.ts'
import { getCurrentEngineConnection, isSerialDevice, NO_DEVICE } from '../../config/facts/engineDevice.ts'
import { openSilences } from '../../config/facts/silences.ts'
import { getFobFromAssetID } from '../../config/lookups/assets.ts'
import { configNumber } from '../../config/settings.ts'
import { callBeep, callVibrate } from '../../core/handset.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, MPS_TO_MPH, SECOND } from '../../core/text/units.ts'
import { getMidnight, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { hasSlept } from '../../elog/fillEldGaps.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { noticeSpeed } from '../../location/stops/yard.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { engineHeard, speedBroadcasting, tellsSpeed } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, IN_PERSONAL_CONVEYANCE, isRestAssumed } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, RECORDED } from '../../records/log/elogRow.ts'
import { type AfterDriving, afterDriving, SHORTEST_NIGHT } from '../../records/log/hisWord.ts'
import { isTeamToday, routeData } from '../../records/route/routeData.ts'
import { linkNews } from '../deviceLine.ts'
import { dutyWished, sampleUploadWished, sleepNoticed } from '../wishes.ts'
import { beginDriving, isLeftBehind } from './driveStart.ts'
import { BETWEEN_TURNS } from './guessedDrives.ts'
import { checkSynchronisation } from './linkWatch.ts'
import {
  END_AFTER,
  LOOKS_EVERY,
  type MotionAction,
  type MotionInputs,
  type MotionState,
  nextMotion,
} from './motionRule.ts'
import { gpsMph, isEngineMute, isPhoneRiding, isSeenStanding, isTruckMoving, phoneSpeed } from './speeds.ts'
import { samplePosition } from './stopPositions.ts'
import { endRide } from './truck/ride.ts'

const { after, every, cancel, isRunning } = ownTimers()

const TICK = 'motionTest'
const SECOND_LOOK = 'engine has answered'
const RESTING_POSITIONS = 'getOffDutyGPS'
const NO = 2
const STOOD = 'Duty set to On-Duty after 6 minutes of no motion'

/** Whether today's log is known to be open. It is asked again after each change of the log, and while today is certified. */
const lock = record(() => ({ isKnownOpen: false }))

const test = record<{ state: MotionState; isMoving: boolean; question?: RaisedPrompt }>(() => ({
  state: { testSpeed: 0 },
  isMoving: false,
}))

/** A second call changes nothing. */
export function startMotionTest(): void {
  if (!duty.todayIsReady) return
  cancel(RESTING_POSITIONS)
  if (isRunning(TICK) || routeData.coDriverNotDriving) return
  // An app that is started again goes on with the drive, or with the halt after it.
  const movedAt = lastMovedAt()
  const isOfDrive = movedAt > (dutySince() ?? Infinity)
  const hasHalted = isOfDrive && configNumber('LAST_MOTION_STATE') === 0
  motion.lastStartMotionTest = isOfDrive ? movedAt : Date.now()
  keep({ testSpeed: 0, movedAt, stop: hasHalted ? { since: movedAt, isAsked: false } : undefined })
  every(TICK, LOOKS_EVERY, tick)
}

export function stopMotionTest(): void {
  clearMotionTimers()
  cancel(TICK)
  cancel(SECOND_LOOK)
  endRide()
  test.isMoving = false
  if (!isRunning(RESTING_POSITIONS)) every(RESTING_POSITIONS, 5 * MINUTE, getBackgroundPoint)
}

/** Forgets since when the truck stands. If it still does, the six minutes until driving ends begin anew. */
export function clearMotionTimers(): void {
  motion.lastStartMotionTest = Date.now()
  keep({ ...test.state, stop: undefined })
}

function keep(state: MotionState): void {
  test.state = state
  if (!state.stop) test.question?.withdraw()
}

function tick(): void {
  if (!duty.todayIsReady) return
  if (hasSlept()) {
    sleepNoticed.emit()
    return
  }
  const lookedAt = motion.lastStartMotionTest
  // A phone that saves power wakes once a minute. A device that has to be asked for the speed answers a moment later.
  if (isDue(lookedAt, 3 * LOOKS_EVERY) && engineHeard() === 'silent') after(SECOND_LOOK, 3 * SECOND, tick)
  motion.lastStartMotionTest = Date.now()
  if (!lock.isKnownOpen) void checkLock()
  if (motion.todayIsLocked === todayMidnight()) return

  if (engineHeard() !== 'talks') motion.motionActivated = 0
  obdData.gpsLastTruckSpeed = gpsMph()
  if (duty.moveType === IN_PERSONAL_CONVEYANCE) {
    clearMotionTimers()
    return
  }

  // Without satellites, only the speed tells that the truck has left the yard.
  if (isTruckMoving()) noticeSpeed(obdData.rawSpeed / MPS_TO_MPH)
  checkSynchronisation()
  if (isRestAssumed() && isBackAtWheel())
    dutyWished.emit({ to: DRIVING, eventStatus: engineHeard() === 'talks' ? RECORDED : BY_DRIVER })
  const { state, actions } = nextMotion(test.state, inputs(lookedAt), Date.now())
  keep(state)
  for (const action of actions) void ACTIONS[action]()
  test.isMoving = actions.some((action) => action === 'moves' || action === 'moves by the phone only')
}

/**
 * Whether a driver who was at work when the app ended drives now. In a truck without a device his phone's speed tells it, but not after a
 * night: then the phone may ride in another car.
 */
const isBackAtWheel = () =>
  engineHeard() === 'talks'
    ? isTruckMoving()
    : !hasDevice() && isPhoneRiding() && openSilences().some(({ from }) => !isDue(from, SHORTEST_NIGHT))

/** The carrier's list names no device that is reached over Bluetooth serial. */
const hasDevice = () =>
  isSerialDevice() ||
  (getCurrentEngineConnection() !== NO_DEVICE && getFobFromAssetID(routeData.routeTractorID) !== '')

/** Whether the truck moved at the last tick. After a start on the road, the phone's own speed tells it first. */
export const isOnTheMove = () =>
  test.isMoving || (isPhoneRiding() && (duty.currentDuty === DRIVING || isRestAssumed()))

export function forgetLock(): void {
  lock.isKnownOpen = false
}

async function checkLock(): Promise<void> {
  lock.isKnownOpen = true
  const today = todayMidnight()
  // A clock that was set back may show a day that was certified long ago. The day that the log has reached counts.
  const logDay = Math.max(today, getMidnight(configNumber('NEWEST_LOG_MINUTE')))
  motion.todayIsLocked = (await checkElogLock(logDay)) ? today : 0
  if (!motion.todayIsLocked) return
  forgetLock()
  stopMotionTest()
}

/** In the order of the carrier's setting `USE_GPS_FOR_DRIVE`: 0, 1, 2. */
const STAND_INS = ['zero', 'gps while driving', 'gps'] as const

const inputs = (lookedAt: number): MotionInputs => ({
  lookedAt,
  duty: duty.currentDuty,
  moveType: duty.moveType,
  threshold: movingEngineMph(),
  isUnderWay: isTruckMoving(),
  isSeenStanding: isSeenStanding(),
  engineMph: getCurrentEngineConnection() > 0 ? ownEngineMph() : undefined,
  speedBroadcasting: speedBroadcasting(),
  gpsMph: obdData.gpsLastTruckSpeed,
  phoneMph: phoneSpeed() * MPS_TO_MPH,
  standIn: isEngineMute() ? STAND_INS[configNumber('USE_GPS_FOR_DRIVE')] : undefined,
  // Who rests beside his co-driver leaves the wheel to him.
  drivesFromOffDuty:
    !isTeamToday() &&
    (configNumber('MOVE_OFF_DUTY_TO_DRIVE') === 1 || configNumber('MOVE_FROM_OFF_DUTY_TO_DRIVING') !== 0),
  afterDriving: dutyAfterDriving,
})

/** If the truck drives away without the driver's phone, it counts as standing. */
const ownEngineMph = () => (tellsSpeed() && !isTruckMoving() ? 0 : obdData.lastTruckSpeed)

const ACTIONS = {
  'take gps speed': () => (obdData.lastTruckSpeed = obdData.gpsLastTruckSpeed),
  moves() {
    if (isDrivingUnseen()) dutyWished.emit({ to: DRIVING, eventStatus: RECORDED })
    tellLinks()
  },
  'moves by the phone only': tellLinks,
  'warn off duty'() {
    after('first warning', SECOND, () => buzz(500))
    after('second warning', 2 * SECOND, () => buzz(500))
  },
  'begin driving': () => beginDriving(() => isRunning(TICK)),
  'drive on': driveOn,
  'sample position': samplePosition,
  ask: askWhetherDriving,
  'end driving'() {
    const { duty: to, isChosen } = dutyAfterDriving()
    const chosen = `Duty set to ${getStatusDesc(to)}: chosen while the truck still moved`
    return endDriving(isChosen ? chosen : STOOD, test.state.endedAt)
  },
} satisfies Record<MotionAction, () => unknown>

/** It goes on after a halt. If the engine is silent, that may be another car: a drive of its own begins, about which the driver can be asked. */
async function driveOn(): Promise<void> {
  if (mayHaveEnded()) endOverdueDrive()
  else if (speedBroadcasting()) {
    if (!(await isLeftBehind())) clearMotionTimers()
  } else if (isDue(test.state.heardAt ?? 0, BETWEEN_TURNS) && isDue(test.state.stop!.since, 5 * MINUTE))
    dutyWished.emit({ to: DRIVING, eventStatus: BY_DRIVER })
}

/** The driver has tapped Driving himself, and by now the engine's device sees it. It becomes recorded driving. */
const isDrivingUnseen = () =>
  duty.currentDuty === DRIVING && duty.lastEventStatus === BY_DRIVER && speedBroadcasting()

function tellLinks(): void {
  if (!test.isMoving) linkNews.emit('truck sets off')
}

function buzz(vibrationMs: number): void {
  callVibrate(vibrationMs)
  callBeep(1)
}

async function askWhetherDriving(): Promise<void> {
  buzz(300)
  if (configNumber('PROMPT_TO_CONTINUE_DRIVING') !== 1) return
  test.question = raisePrompt({
    title: 'STILL DRIVING',
    msg: 'Are you still driving?',
    buttons: ['Yes', 'No'],
  })
  const { button } = await test.question.answer
  if (button === 0) return
  clearMotionTimers()
  if (button === NO && duty.currentDuty === DRIVING && !hasSlept())
    await endDriving('Duty set to On-Duty by driver after 5 minutes of no motion')
}

/** The phone fell asleep after a halt. Until the truck has been looked at, nobody knows whether driving has ended meanwhile. */
export const mayHaveEnded = () =>
  Date.now() - (test.state.stop?.since ?? Infinity) > END_AFTER + 2 * LOOKS_EVERY

/** Call it when the driver taps another duty, right after such a sleep: the drive has ended before that, and he was on duty since. */
export function endOverdueDrive(): void {
  if (mayHaveEnded()) void endDriving(STOOD, test.state.stop!.since + 6 * MINUTE)
}

/** When the truck was last seen to move, also by an earlier run of the app; 0 if it wasn't. */
export const lastMovedAt = () => test.state.movedAt ?? configNumber('LAST_MOVED_AT')

/** Which duty follows the present drive. */
export function dutyAfterDriving(movedAt = lastMovedAt()): AfterDriving {
  return afterDriving(duty, { since: dutySince() ?? 0, until: movedAt })
}

async function endDriving(note: string, at?: number): Promise<void> {
  const { duty: to, isChosen } = dutyAfterDriving()
  dutyWished.emit({ to, isChosen, at })
  sampleUploadWished.emit()
  await saveEldEdits(note, { type: APP_EVENT })
}
