// A day on which driver, colleagues, satellites and carrier do what they do on real ones: late, and all at once.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { readDay } from '../../src/elog/changeDay.ts'
import { lasts } from '../../src/elog/rows/dayRows.ts'
import { textOf } from '../../src/elog/testing/testLog.ts'
import { movesBesideLog } from '../../src/engine/motion/speeds.ts'
import { changeTabletPair } from '../../src/link_wifi_ble/pairing/pairingFile.ts'
import { become, setCurrentDuty } from '../../src/recording/dutyChange.ts'
import { startUpdateElog, stopUpdateElog } from '../../src/recording/minute/minuteUpdate.ts'
import { getUnassignedDrivingFromLocal } from '../../src/recording/unidentified/unidentifiedDriving.ts'
import { engineHeard } from '../../src/records/engine/engineHeard.ts'
import { duty, IN_PERSONAL_CONVEYANCE, NO_MOVE } from '../../src/records/log/duty.ts'
import { BY_DRIVER, DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { unassignedDriving } from '../../src/records/log/unassignedDriving.ts'
import { routeData } from '../../src/records/route/routeData.ts'
import { linkedDay } from '../linkedDay.ts'
import { randomFrom } from '../random.ts'
import type { DeviceWish } from '../truck/equip.ts'
import { ROAD_NAMES } from '../truck/roads.ts'
import { DUTY_NAMES, timeText } from '../weeks/week.ts'
import { faultsOf, openTruth, type Seat } from './truth.ts'

const DEVICES: DeviceWish[] = ['IOSiX', 'IOSiX', 'OBD-II', 'J1939', 'USB', false]
/** The satellites' time, by the phone's clock. */
const CLOCKS_AHEAD = [0, 0, 90 * SECOND, 5 * MINUTE, 30 * MINUTE]

type World = Awaited<ReturnType<typeof openDay>>

export async function openDay(seed: number) {
  const random = randomFrom(seed)
  const make = random.oneOf(DEVICES)
  const day = await linkedDay({ engineDevice: make })
  const clockAheadBy = random.oneOf(CLOCKS_AHEAD)
  const truth = openTruth()
  const world = { ...day, random, make, truth, faults: [] as string[], story: [] as string[] }
  note(world, `begins with ${make || 'no device'}, the clock ${clockAheadBy / SECOND} s ahead`)
  // A tablet that stays in the truck, and is in it only while the cable says so.
  if (make === 'USB')
    await changeTabletPair({ fobID: day.device.serial, assetID: routeData.routeTractorID, pluginType: 'S' })
  tellsPositions(world, clockAheadBy)
  day.truck.secondPassed.on(() => truth.second(day.truck.state.speedKmh))
  return world
}

/** The phone hears of the truck's places only while it rides in it and sees satellites. */
function tellsPositions(
  { phone: { position }, truth }: Pick<World, 'phone' | 'truth'>,
  aheadBy: number,
): void {
  const { moveTo, current } = position
  let parked: Parameters<typeof moveTo>[0] | undefined
  position.moveTo = (fix) => {
    if (truth.now.seat !== 'outside') parked = undefined
    else parked ??= { ...fix, speedMetersPerSecond: 0 }
    if (!position.trouble) moveTo({ ...fix, ...parked, at: Date.now() - aheadBy })
  }
  position.current = async (wish) => {
    const found = await current(wish)
    return found.ok ? { ...found, value: { ...found.value, at: Date.now() - aheadBy } } : found
  }
}

const note = (world: Pick<World, 'story'>, text: string) =>
  world.story.push(`${timeText(Date.now())} ${text}`)

function fault(world: World, text: string): void {
  note(world, `FAULT ${text}`)
  world.faults.push(`${timeText(Date.now())} ${text}`)
}

function says(world: World, to: Duty): void {
  const kmh = world.truck.state.speedKmh
  note(world, `taps ${DUTY_NAMES[to]} at ${Math.round(kmh)} km/h`)
  world.truth.says(to, kmh)
  void setCurrentDuty(to, to === DRIVING ? { eventStatus: BY_DRIVER } : {})
}

/** What he does with the seat and his duty is in the truth, too. */
function sits(world: World, seat: Seat): void {
  note(world, `is ${seat}`)
  world.truth.now.seat = seat
}

async function drives(world: World, minutes = 4 + world.random.below(10)): Promise<void> {
  const { random, time, truck } = world
  note(world, `the truck drives for ${minutes} minutes`)
  truck.drive()
  for (let left = minutes; left > 0; left--) {
    await time.passes(MINUTE)
    if (random.chance(5)) await waitsAtLight(world)
    if (random.chance(5)) seesSatellites(world, world.truth.now.isWithoutSky)
    if (world.make === 'USB' && random.chance(10)) await shakesCable(world)
    checkHomePage(world)
  }
}

function seesSatellites({ make, phone, story, truth: { now } }: World, isSo: boolean): void {
  note({ story }, isSo ? 'sees satellites' : 'sees no satellites any more')
  phone.position.trouble = isSo ? undefined : 'no fix'
  now.isWithoutSky = !isSo
  now.isBlind = !isSo && !make
}

async function waitsAtLight({ time, truck }: World): Promise<void> {
  truck.brake()
  await time.passes(40 * SECOND)
  truck.drive()
  await time.passes(MINUTE)
}

async function shakesCable(world: World): Promise<void> {
  note(world, 'the cable is loose')
  world.device.unplug()
  await world.time.passes(15 * SECOND)
  world.device.plugIn()
}

function checkHomePage(world: World): void {
  const { truck, truth } = world
  const isTold = duty.currentDuty === DRIVING || duty.moveType !== NO_MOVE || routeData.coDriverNotDriving
  const isFast = truck.state.speedKmh > 50 && truth.now.seat !== 'outside' && !truth.now.isBlind
  // A resting driver's phone tells no speed of its own: he may sit in another car. In the berth it looks for no lost device.
  const isSeen = world.make !== false && engineHeard() !== 'none'
  if (isFast && isSeen && !isTold && !movesBesideLog()) fault(world, 'The home page is silent')
}

async function halts(world: World, seconds = 20 + world.random.below(60)): Promise<void> {
  world.truck.brake()
  await world.time.passes(seconds * SECOND)
}

function carrierSays({ server, story }: World, drives: boolean): void {
  note({ story }, `the carrier says that the colleague ${drives ? 'drives' : 'has stopped'}`)
  server.holdings.positionReply = { S: drives ? '11,,,1' : '11,,,0', UpdateJobs: 0 }
}

const DEEDS = {
  /** On Duty, and off he goes. */
  async works(world: World) {
    says(world, ON_DUTY)
    await world.time.passes(world.random.below(3 * MINUTE))
    await drives(world)
    await halts(world)
  },
  async parks(world: World) {
    const { random, time, truck } = world
    await DEEDS.works(world)
    truck.drive()
    await time.passes(3 * MINUTE)
    truck.driveAt(random.oneOf([6, 15, 40]))
    await time.passes(random.below(40 * SECOND))
    says(world, random.oneOf([OFF_DUTY, OFF_DUTY, SLEEPER, ON_DUTY]))
    await time.passes(random.below(20 * SECOND))
    truck.brake()
    await time.passes(random.below(40 * SECOND))
    if (random.chance(70)) truck.stopEngine()
    await time.passes((4 + random.below(10)) * MINUTE)
  },
  async stopsShortly(world: World) {
    const { random, time } = world
    await DEEDS.works(world)
    await time.passes(random.below(20 * SECOND))
    says(world, ON_DUTY)
    await time.passes((1 + random.below(6)) * MINUTE)
    await drives(world)
    await halts(world)
  },
  /** For half a minute, and picks a duty in the same one. */
  async movesUp(world: World) {
    const { random, time, truck } = world
    await halts(world, 60)
    says(world, ON_DUTY)
    await time.passes(2 * MINUTE - (Date.now() % MINUTE))
    truck.driveAt(20)
    await time.passes(28 * SECOND)
    truck.brake()
    await time.passes(8 * SECOND)
    says(world, random.oneOf([OFF_DUTY, ON_DUTY]))
  },
  /** The page for a correction holds the log's minutes back. */
  async correctsLog(world: World) {
    const { random, time } = world
    await halts(world, 60)
    says(world, ON_DUTY)
    await time.passes(MINUTE)
    note(world, 'opens the page for a correction')
    stopUpdateElog()
    await time.passes((1 + random.below(12)) * MINUTE)
    await drives(world)
    void startUpdateElog()
    await halts(world)
  },
  async forgetsDuty(world: World) {
    // Over Bluetooth serial, off duty turns to driving by itself.
    const isSerial = world.make === 'OBD-II' || world.make === 'J1939'
    says(world, isSerial ? SLEEPER : world.random.oneOf([OFF_DUTY, SLEEPER]))
    await world.time.passes(2 * MINUTE)
    await drives(world)
    await halts(world)
  },
  async goesHome(world: World) {
    const { device, make, random, time, truth } = world
    says(world, OFF_DUTY)
    await time.passes(2 * MINUTE)
    note(world, 'begins personal conveyance')
    truth.says(OFF_DUTY, 0, true)
    void become({ move: IN_PERSONAL_CONVEYANCE })
    if (make && random.chance(50)) {
      device.leavesRange()
      await drives(world, 2)
      device.comesInRange()
    }
    await drives(world)
    await halts(world)
    await time.passes(2 * MINUTE)
  },
  async changesSeats(world: World) {
    const { random, time, truth } = world
    // The carrier answers only to positions: without them, nothing but his own word tells who drives.
    seesSatellites(world, true)
    await halts(world, 60)
    says(world, ON_DUTY)
    truth.now.isUntold = random.chance(50)
    if (!truth.now.isUntold) {
      note(world, 'says that he is no driver')
      void become({ seat: 'beside' })
    }
    sits(world, 'beside')
    carrierSays(world, true)
    await time.passes(MINUTE)
    await drives(world)
    await halts(world, 60)
    // The colleague's phone drives on for six minutes, and the carrier hears it later yet.
    setTimeout(carrierSays, random.below(9 * MINUTE), world, false)
    await time.passes(random.below(4 * MINUTE))
    sits(world, 'wheel')
    truth.now.isUntold = false
    truth.says(DRIVING, 0)
    if (random.chance(50)) says(world, DRIVING)
    else {
      note(world, 'says that he is the driver')
      void become({ move: NO_MOVE })
    }
    await drives(world, 12)
    await halts(world)
  },
  /** The colleague has driven through his night, and sleeps now. Nobody says a word about seats. */
  async drivesNextShift(world: World) {
    const { time } = world
    await halts(world, 60)
    says(world, SLEEPER)
    sits(world, 'beside')
    carrierSays(world, true)
    await drives(world)
    await halts(world, 7 * 60)
    carrierSays(world, false)
    seesSatellites(world, true)
    sits(world, 'wheel')
    says(world, ON_DUTY)
    await time.passes(world.random.below(3 * MINUTE))
    await drives(world)
    await halts(world)
  },
  async watchesMechanic(world: World) {
    const { device, make, time, truck } = world
    await halts(world, 60)
    says(world, ON_DUTY)
    await time.passes(8 * MINUTE)
    // A phone that can't tell whether it moves believes the engine.
    seesSatellites(world, true)
    sits(world, 'outside')
    truck.driveAt(30)
    await time.passes(MINUTE)
    if (make) device.leavesRange()
    await time.passes(8 * MINUTE)
    truck.brake()
    await time.passes(MINUTE)
    if (make) device.comesInRange()
    await time.passes(MINUTE)
    sits(world, 'wheel')
  },
  async leavesYardBlindly(world: World) {
    const { server, time, truck } = world
    truck.take(ROAD_NAMES[0])
    server.sends(ROAD_NAMES[0])
    await time.passes(2 * MINUTE)
    says(world, ON_DUTY)
    truck.driveToNextStop()
    await time.passes(12 * MINUTE)
    note(world, `is in move ${duty.moveType}`)
    seesSatellites(world, false)
    await drives(world, 8)
    await halts(world)
    seesSatellites(world, true)
  },
  async sleepsAtHome(world: World) {
    const { cab, time, truck } = world
    await halts(world, 60)
    truck.stopEngine()
    says(world, OFF_DUTY)
    await time.passes(7 * MINUTE)
    cab.passesUnheard(9 * HOUR, time)
    await time.passes(3 * MINUTE)
  },
}

/** Screen, log and carrier tell the same, once the last change is a minute old. */
async function compare(world: World): Promise<void> {
  await world.time.passes(80 * SECOND)
  const rows = await readDay(todayMidnight())
  const log = rows.filter(({ status }) => status <= ON_DUTY).at(-1)?.status
  const atCarrier = world.server.duties().at(-1)
  if (log !== duty.currentDuty || atCarrier !== duty.currentDuty)
    fault(world, `The screen has ${duty.currentDuty}, the log ${log}, the carrier ${atCarrier}`)
}

export async function worksADay(world: World): Promise<void> {
  const names = Object.keys(DEEDS) as (keyof typeof DEEDS)[]
  const day = todayMidnight()
  for (let deeds = 0; deeds < 5 && todayMidnight() === day; deeds++) {
    const name = (process.env.DEED as keyof typeof DEEDS) || world.random.oneOf(names)
    note(world, `- ${name}`)
    await DEEDS[name](world)
    await compare(world)
  }
  await world.time.passes(8 * MINUTE)
  await getUnassignedDrivingFromLocal()
  const drivesOfDay = unassignedDriving.drives.filter(({ startTime }) => startTime >= day)
  const rows = (await readDay(day)).filter(lasts)
  note(world, textOf(rows, day))
  world.faults.push(...faultsOf(world.truth, day, rows, drivesOfDay))
}
