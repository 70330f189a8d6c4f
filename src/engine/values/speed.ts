import { configNumber } from '../../config/settings.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { getMidnight, todayMidnight } from '../../core/time/clock.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { REJECTED, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { routeData } from '../../records/route/routeData.ts'
import { closeDrivingRequest, holdsSpeed, waitForDrivingRequest } from './drivingRequest.ts'
import { endFastYardMove } from './moveQuestion.ts'
import { show } from './shownValues.ts'
import { judgeSpeed, type SpeedFacts } from './speedRule.ts'

const FASTEST_MPH = 180

export function storeSpeedAscii(kmh: number): void {
  const mph = Math.trunc(kmh / KM_CONV)
  show('cSpeed', configNumber('METRIC') === 1 ? kmh : mph)
  if (mph < 0 || mph > FASTEST_MPH) return

  endFastYardMove(kmh)
  obdData.rawSpeed = mph
  obdData.speedHeardAt = Date.now()
  if (mph === 0) stand()
  else move(mph)
}

function stand(): void {
  motion.motionActivated = 0
  obdData.lastTruckSpeed = 0
  closeDrivingRequest()
}

function move(mph: number): void {
  motion.motionActivated ||= Date.now()
  const facts = factsAt(mph)
  // The engine's speed doesn't count while the driver rests, or another one drives. The last speed from before must not go on counting.
  if (!facts.qualifies) obdData.lastTruckSpeed = 0
  const verdict = judgeSpeed(facts, {
    forcedMph: configNumber('FORCE_DRIVING_SPEED'),
    wait: configNumber('WAIT_TIME_FORCE_DRIVING'),
    waitUnasked: configNumber('WAIT_TIME_FORCE_DRIVING2'),
  })
  if (verdict === 'ask') void waitForDrivingRequest(configNumber('PROMPT_WHEN_DRIVING_BEGINS_WAIT_TIME'))
  if (verdict === 'force') closeDrivingRequest()
  if (verdict === 'force' || verdict === 'broadcast') {
    obdData.lastEngineSpeedTime = Date.now()
    obdData.lastTruckSpeed = mph
  }
}

function factsAt(mph: number): SpeedFacts {
  const { currentDuty } = duty
  const isWatched =
    currentDuty === OFF_DUTY ? configNumber('MOVE_FROM_OFF_DUTY_TO_DRIVING') === 1 : currentDuty !== SLEEPER
  const mustBeAsked = currentDuty !== DRIVING && configNumber('PROMPT_WHEN_DRIVING_BEGINS') !== 0
  return {
    mph,
    movingFor: timeSince(motion.motionActivated),
    qualifies: isWatched && !routeData.coDriverNotDriving,
    mustBeAsked,
    isAsked: holdsSpeed(),
    hasAgreed: obdData.lastTruckSpeed !== 0,
    unidentifiedMinutes: mustBeAsked ? unidentifiedMinutesOfToday() : 0,
  }
}

const unidentifiedMinutesOfToday = () =>
  unassignedDriving.drives
    .filter(({ startTime, reviewed }) => reviewed !== REJECTED && getMidnight(startTime) === todayMidnight())
    .reduce((minutes, { startTime, endTime }) => minutes + (endTime - startTime) / MINUTE, 0)
