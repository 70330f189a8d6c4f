// A driver with his truck: he drives, forgets what he is by his log, and his phone hears the engine now and then.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import type { Cab } from '../truck/cab.ts'
import { choose, doom } from './happenings.ts'
import { catchUp, restart } from './phoneInCab.ts'
import { note, type Week } from './week.ts'

export type EngineWeek = Week & { cab: Cab; drivenMinutes(): number[] }

/** The minutes in which the truck really drove. Kept apart from app and device. */
export function watchTruck({ truck }: Cab): EngineWeek['drivenMinutes'] {
  const secondsMoved = new Map<number, number>()
  truck.secondPassed.on(() => {
    const minute = roundLastMin(truck.now())
    if (truck.state.speedKmh > 0) secondsMoved.set(minute, (secondsMoved.get(minute) ?? 0) + 1)
  })
  return () => [...secondsMoved].flatMap(([minute, seconds]) => (seconds >= 60 ? [minute] : []))
}

const MISHAPS = [() => undefined, doom, emptyBattery, sleep, loseLink, loseLink]

/** He drives, and then minutes or hours go by in a truck that stands. */
export async function goOn(week: EngineWeek): Promise<void> {
  const { random, cab, time } = week
  if (random.chance(70)) choose(week, ON_DUTY)
  note(week, `drives off in ${week.app.duty.currentDuty}`)
  cab.truck.drive()
  for (let legs = 1 + random.below(3); legs > 0; legs--) {
    await goesBy(week, random.below(3 * MINUTE))
    await random.oneOf(MISHAPS)(week)
  }
  await goesBy(week, random.below(4 * MINUTE))
  note(week, `stops in ${week.app.duty.currentDuty}`)
  cab.truck.brake()
  await goesBy(week, 20 * SECOND + (random.chance(30) ? 7 * MINUTE : 0))
  if (random.chance(30)) return choose(week, random.oneOf([OFF_DUTY, SLEEPER, ON_DUTY]))
  cab.truck.stopEngine()
  await goesBy(week, 20 * SECOND)
  const untilMidnight = dayDelta(Date.now(), 1) - Date.now()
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

/** A first drive shows the phone which truck it is in. Only then does it ask the device for its history. */
export async function firstDrive(week: EngineWeek): Promise<void> {
  choose(week, ON_DUTY)
  week.cab.truck.drive()
  await week.time.passes(3 * MINUTE)
  week.cab.truck.brake()
  await week.time.passes(MINUTE)
}

/** All trouble ends. The phone fetches all that the device holds, except for its newest record, and sends it. */
export async function handIn(week: EngineWeek): Promise<void> {
  const { cab, time } = week
  const { history } = cab.device
  note(week, 'hands in')
  cab.truck.stopEngine()
  cab.device.comesInRange()
  if (week.app.life.isDoomed() || week.app.life.isDead()) await restart(week)
  choose(week, ON_DUTY)
  await time.passes(MINUTE)
  for (let left = 5 + history.held.length / 5; left > 0 && history.held.length > 1; left--)
    await time.passes(MINUTE)
  if (history.held.length > 1) throw new Error(`The device still holds ${history.held.length} records`)
  await catchUp(week)
  for (let round = 0; round < 2; round++) {
    void week.app.uploadEngineData()
    await time.passes(MINUTE)
  }
  await catchUp(week)
}
