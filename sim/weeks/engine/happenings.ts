import { HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../../src/core/time/clock.ts'
import { IN_PERSONAL_CONVEYANCE, IN_YARD_MOVE, NO_MOVE } from '../../../src/records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { doom, networkChange, serverTrouble } from '../happenings.ts'
import { switchOn } from '../phoneInCab.ts'
import { minuteAfter, note } from '../week.ts'
import type { EngineWeek } from './truckDiary.ts'

type Happening = (week: EngineWeek) => void | Promise<void>

const lots = (happenings: [Happening, number][]) =>
  happenings.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

/** What can go wrong, on the road or while the truck stands, and how often. */
const MISHAPS = lots([
  [() => undefined, 4],
  [doom, 2],
  [emptyBattery, 1],
  [sleep, 2],
  [loseLink, 2],
  [badAir, 1],
  [fullPhone, 1],
  [wrongClock, 1],
  [serverTrouble, 1],
  [networkChange, 1],
])
const DEEDS = lots([
  [watchedDrive, 2],
  [troubledDrive, 5],
  [specialMove, 1],
  [chooseDuty, 2],
  [mishap, 2],
])

/** The driver does something, and then minutes or hours go by in a truck that stands. */
export async function goOn(week: EngineWeek): Promise<void> {
  const { random, cab, time } = week
  await random.oneOf(DEEDS)(week)
  await goesBy(week, random.below(2 * MINUTE))
  if (random.chance(30)) return
  const untilMidnight = dayDelta(Date.now(), 1) - Date.now()
  cab.truck.stopEngine()
  await goesBy(week, 20 * SECOND)
  cab.passesUnheard(
    random.chance(30) ? Math.max(untilMidnight - random.below(8 * MINUTE), 0) : random.below(8 * HOUR),
    time,
  )
  note(week, 'wakes')
}

/** Time passes. If the driver then finds the app dead, he starts it again. */
async function goesBy(week: EngineWeek, ms: number): Promise<void> {
  await week.time.passes(ms)
  if (week.app.life.isDead()) await restart(week)
}

export async function restart(week: EngineWeek): Promise<void> {
  week.app.life.ends()
  week.app = await switchOn(week)
  note(week, `starts again with ${week.app.duty.currentDuty}`)
  await week.time.passes(30 * SECOND)
}

export async function endMishaps(week: EngineWeek): Promise<void> {
  week.cab.device.comesInRange()
  week.cab.device.air.trouble = undefined
  week.app.life.refusesWrites(0)
  if (week.app.life.isDoomed() || week.app.life.isDead()) await restart(week)
}

export function choose(week: EngineWeek, duty: Duty): void {
  note(week, `chooses ${duty}`)
  week.duty = duty
  void week.app.setCurrentDuty(duty)
}

function chooseDuty(week: EngineWeek): void {
  choose(week, week.random.oneOf([OFF_DUTY, SLEEPER, ON_DUTY]))
}

function driveOff(week: EngineWeek): void {
  note(week, `drives off in ${week.app.duty.currentDuty}`)
  week.cab.truck.drive()
}

async function stop(week: EngineWeek): Promise<void> {
  note(week, `stops in ${week.app.duty.currentDuty}`)
  week.cab.truck.brake()
  await goesBy(week, 20 * SECOND + (week.random.chance(30) ? 7 * MINUTE : 0))
}

/**
 * A drive that the app must record itself: nothing goes wrong. The link may be lost, but then the phone's own speed tells that it drives.
 */
async function watchedDrive(week: EngineWeek): Promise<void> {
  const { random, time, cab, truckDiary } = week
  await endMishaps(week)
  choose(week, ON_DUTY)
  if (random.chance(30)) loseLink(week)
  await time.passes(MINUTE)
  driveOff(week)
  await time.passes(2 * MINUTE)
  for (let left = 1 + random.below(5); left > 0 && cab.truck.state.speedKmh > 50; left--) {
    truckDiary.watched.add(roundLastMin(Date.now()))
    await time.passes(minuteAfter(Date.now()) - Date.now())
  }
  await stop(week)
}

/** A drive with mishaps. The driver is mostly on duty, but may have forgotten to leave another one. */
async function troubledDrive(week: EngineWeek): Promise<void> {
  const { random } = week
  if (random.chance(70)) choose(week, ON_DUTY)
  driveOff(week)
  for (let legs = 1 + random.below(3); legs > 0; legs--) {
    await goesBy(week, random.below(3 * MINUTE))
    await mishap(week)
  }
  await goesBy(week, random.below(4 * MINUTE))
  await stop(week)
}

async function specialMove(week: EngineWeek): Promise<void> {
  const [duty, move] = week.random.oneOf([
    [ON_DUTY, IN_YARD_MOVE],
    [OFF_DUTY, IN_PERSONAL_CONVEYANCE],
  ] as const)
  choose(week, duty)
  note(week, `begins move ${move}`)
  void week.app.become({ move })
  driveOff(week)
  await goesBy(week, week.random.below(3 * MINUTE))
  await mishap(week)
  await goesBy(week, week.random.below(4 * MINUTE))
  await stop(week)
  void week.app.become({ move: NO_MOVE })
}

async function mishap(week: EngineWeek): Promise<void> {
  await week.random.oneOf(MISHAPS)(week)
}

/** Mostly minutes, as the phone must fetch a record for each minute of a running engine. */
const someTime = ({ random }: EngineWeek) => random.below(random.oneOf([8 * MINUTE, 30 * MINUTE, 3 * HOUR]))

async function emptyBattery(week: EngineWeek): Promise<void> {
  note(week, 'battery is empty')
  week.app.life.ends()
  week.cab.passesUnheard(someTime(week), week.time)
  await restart(week)
}

function sleep(week: EngineWeek): void {
  note(week, 'phone sleeps')
  week.cab.passesUnheard(someTime(week), week.time)
  note(week, 'wakes')
}

/** The link is lost, or comes back. It stays so until this happens again: for hours, or for the rest of the day. */
function loseLink(week: EngineWeek): void {
  const { device } = week.cab
  note(week, device.state.isInRange ? 'link is lost' : 'link is back')
  if (device.state.isInRange) device.leavesRange()
  else device.comesInRange()
}

function badAir(week: EngineWeek): void {
  const { random, cab } = week
  note(week, 'air is bad')
  let packets = random.below(3000)
  cab.device.air.trouble = () =>
    packets-- > 0 && random.chance(2) ? random.oneOf(['lost', 'repeated', 'late'] as const) : undefined
}

function fullPhone(week: EngineWeek): void {
  const writes = 1 + week.random.below(40)
  note(week, `phone refuses ${writes} writes`)
  week.app.life.refusesWrites(writes)
}

/**
 * The phone's clock is wrong. The device's isn't, as it has the satellites' time. The clock runs ahead only while nobody drives: the log
 * would keep driving where it was put.
 */
async function wrongClock(week: EngineWeek): Promise<void> {
  const { random, time, clock, cab, app } = week
  if (app.life.isDoomed()) return
  // An app that wakes to a wrong clock can't know that it has slept. It would go on with Driving until the clock is right.
  await time.passes(30 * SECOND)
  const drives = cab.truck.saved().isDriving || app.duty.currentDuty === DRIVING
  clock.aheadBy =
    (drives ? -1 : random.oneOf([1, -1])) * (20 * MINUTE + random.below(random.oneOf([3, 3, 96]) * HOUR))
  note(week, `clock is ahead by ${Math.round(clock.aheadBy / MINUTE)} minutes`)
  cab.device.setUp.clockAheadBy = -clock.aheadBy
  time.sleeps(clock.aheadBy)
  await time.passes((1 + random.below(4)) * MINUTE)
  time.sleeps(-clock.aheadBy)
  clock.aheadBy = cab.device.setUp.clockAheadBy = 0
  note(week, 'clock is right')
  await time.passes(MINUTE)
}
