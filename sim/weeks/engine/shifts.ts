// Shifts in which nothing fails. Whatever driver, truck and office do, the screen, the log and the carrier must show the same duty.
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { IN_YARD_MOVE, NO_MOVE } from '../../../src/records/log/duty.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../../src/records/log/elogRow.ts'
import { ROAD_NAMES } from '../../truck/roads.ts'
import { DUTY_NAMES, note } from '../week.ts'
import { choose, endMishaps, restart } from './happenings.ts'
import type { PresentWatch } from './presentWatch.ts'
import type { EngineWeek } from './truckDiary.ts'

type Shift = EngineWeek & { watch: PresentWatch }

const SHIFTS = {
  certifiesToday,
  changesSeats,
  restartsOverMidnight,
  passesYard,
  drivesWithMuteEngine,
  restartsOnTheRoad,
  unloadsWithoutApp,
  drivesWithoutApp,
  pullsUpAtRest,
}
const NAMES = Object.keys(SHIFTS) as (keyof typeof SHIFTS)[]

export async function workShift(week: Shift): Promise<void> {
  const { cab, carrier, random, time, watch } = week
  cab.truck.brake()
  await endMishaps(week)
  carrier.suffer()
  week.app.phone.network.switchTo('4g')
  await time.passes(MINUTE)
  choose(week, ON_DUTY)
  await time.passes(3 * MINUTE)
  const name = random.oneOf(NAMES)
  note(week, `begins a shift: ${name}`)
  watch.isOn = true
  await SHIFTS[name](week)
  await halts(week)
  watch.isOn = false
}

async function drives(week: Shift, minutes = 3 + week.random.below(8)): Promise<void> {
  note(week, `drives for ${minutes} minutes`)
  week.cab.truck.drive()
  await week.time.passes(minutes * MINUTE)
}

async function halts({ cab, time }: Shift): Promise<void> {
  cab.truck.brake()
  await time.passes(MINUTE)
}

/** The driver picks a duty in the pop-up. If today is certified, he is asked whether to open it. */
async function picks(week: Shift, status: Duty, answer: 'Yes' | 'No'): Promise<void> {
  note(week, `picks ${DUTY_NAMES[status]} and says ${answer}`)
  const { saveCurrentDuty, dutyPopup } = await week.app.hands()
  const { dialogs } = week.app.phone
  Object.assign(dutyPopup, { dutyChangeLocationCity: 'Joplin', dutyChangeLocationState: 'MO' })
  week.looksAway = true
  void saveCurrentDuty({ status })
  await week.time.passes(SECOND)
  if (dialogs.open.length > 0) dialogs.answer(answer)
  week.looksAway = false
  await week.time.passes(2 * MINUTE)
}

async function certifiesToday(week: Shift): Promise<void> {
  const { app, random, time, watch } = week
  choose(week, OFF_DUTY)
  await time.passes(2 * MINUTE)
  // If midnight is near, the shift waits until it is over: a certified day holds nobody back once it is yesterday.
  if (dayDelta(Date.now(), 1) - Date.now() < HOUR) {
    sleepsUntil(week, HOUR)
    await time.passes(3 * MINUTE)
  }
  const { certifyDay } = await app.hands()
  const certified = certifyDay(todayMidnight(), { filePath: '', sigJobContact: '' })
  void certified.then((outcome) => note(week, `certifies today: ${outcome}`))
  await time.passes(MINUTE + random.below(20 * MINUTE))
  if (random.chance(50)) {
    await picks(week, random.oneOf([SLEEPER, DRIVING, ON_DUTY]), 'No')
    watch.expects(OFF_DUTY)
    // A duty that a truck or a page wishes is refused without a question.
    choose(week, ON_DUTY)
    choose(week, DRIVING)
    await time.passes(MINUTE)
    watch.expects(OFF_DUTY)
  }
  await picks(week, ON_DUTY, 'Yes')
  watch.expects(ON_DUTY)
  await drives(week)
  watch.expects(DRIVING)
}

async function changesSeats(week: Shift): Promise<void> {
  const { app, random, watch } = week
  await drives(week)
  watch.expects(DRIVING)
  await halts(week)
  note(week, 'hands over the wheel')
  void app.become({ seat: 'beside' })
  await drives(week)
  watch.expects(ON_DUTY)
  await halts(week)
  note(week, 'takes the wheel')
  void app.become(random.oneOf([{ seat: 'wheel' }, { move: NO_MOVE }, { duty: DRIVING }] as const))
  await drives(week)
  watch.expects(DRIVING)
}

/** The app starts after midnight, and asks the driver what he did before. He drives off without an answer. */
async function restartsOverMidnight(week: Shift): Promise<void> {
  const { cab, random, time, watch } = week
  sleepsUntil(week, -15 * MINUTE)
  await time.passes(MINUTE)
  choose(week, ON_DUTY)
  await time.passes(MINUTE)
  await drives(week, 5)
  week.app.life.ends()
  cab.passesUnheard(dayDelta(Date.now(), 1) - Date.now() + random.below(10 * MINUTE), time)
  week.looksAway = true
  await restart(week)
  await drives(week)
  watch.expects(DRIVING)
  week.looksAway = false
}

/** The phone sleeps, with the engine off, until so many ms after the next midnight. If that time is over, until the one of the next day. */
function sleepsUntil(week: Shift, afterMidnight: number): void {
  const { cab, time } = week
  cab.truck.stopEngine()
  const left = dayDelta(Date.now(), 1) + afterMidnight - Date.now()
  cab.passesUnheard(left < 0 ? left + DAY_UNIX : left, time)
  note(week, 'wakes')
}

/** The truck stands in a yard when midnight or the office makes another route. A day's route knows one visit to each yard. */
async function passesYard(week: Shift): Promise<void> {
  const { app, cab, carrier, random, time, watch } = week
  choose(week, OFF_DUTY)
  await time.passes(MINUTE)
  sleepsUntil(week, 5 * HOUR)
  cab.truck.take(ROAD_NAMES[0])
  carrier.sends(ROAD_NAMES[0])
  await time.passes(3 * MINUTE)
  choose(week, ON_DUTY)
  await time.passes(MINUTE)
  note(week, 'drives to a yard')
  cab.truck.driveToNextStop()
  await time.passes(12 * MINUTE)
  watch.expects(ON_DUTY)
  if (app.duty.moveType !== IN_YARD_MOVE) watch.fault('No yard move in a yard')
  const otherRoutes = [() => carrier.sends(ROAD_NAMES[1]), () => sleepsUntil(week, 10 * MINUTE)]
  random.oneOf([...otherRoutes, () => undefined])()
  await time.passes(2 * MINUTE)
  await drives(week, 5 + random.below(5))
  watch.expects(DRIVING)
}

async function drivesWithMuteEngine(week: Shift): Promise<void> {
  const { setUp } = week.cab.device
  setUp.hearsEngine = false
  await drives(week, 5 + week.random.below(5))
  week.watch.expects(DRIVING)
  await halts(week)
  setUp.hearsEngine = true
}

async function restartsOnTheRoad(week: Shift): Promise<void> {
  await drives(week)
  week.app.life.ends()
  await restart(week)
  await drives(week)
  week.watch.expects(DRIVING)
}

/** The phone has killed the app, and the driver needs it only an hour or more later. */
async function isDeadForHours({ app, cab, random, time }: Shift): Promise<void> {
  app.life.ends()
  cab.passesUnheard((61 + random.below(120)) * MINUTE, time)
}

async function unloadsWithoutApp(week: Shift): Promise<void> {
  await isDeadForHours(week)
  await restart(week)
  await week.time.passes(MINUTE)
  week.watch.expects(ON_DUTY)
}

async function drivesWithoutApp(week: Shift): Promise<void> {
  await drives(week)
  const from = Date.now()
  await isDeadForHours(week)
  // The road may have ended long before. The driver tells what he did for most of the time.
  const isAway = (minute: number) => from <= minute && minute < Date.now()
  const driven = week.truckDiary.drivenMinutes().filter(isAway).length * MINUTE
  week.duty = driven * 2 > Date.now() - from ? DRIVING : ON_DUTY
  if (week.duty === DRIVING) week.truckDiary.answered.push({ from, until: Date.now() })
  await restart(week)
  await drives(week)
  week.watch.expects(DRIVING)
}

/** The driver taps Off Duty while the truck still rolls, and then pulls up into his place. */
async function pullsUpAtRest(week: Shift): Promise<void> {
  const { cab, random, time, watch } = week
  await drives(week)
  cab.truck.driveAt(15)
  await time.passes(random.below(30 * SECOND))
  choose(week, OFF_DUTY)
  for (let times = random.below(3); times > 0; times--) {
    await time.passes(random.below(MINUTE))
    cab.truck.driveAt(10)
    await time.passes(random.below(25 * SECOND))
    cab.truck.brake()
  }
  await halts(week)
  if (random.chance(50)) cab.passesUnheard(random.below(9 * HOUR), time)
  await time.passes(3 * MINUTE)
  watch.expects(OFF_DUTY)
}
