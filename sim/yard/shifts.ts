// Working days of a driver, Dale, who takes two or three trucks a day. By night he goes home or sleeps in his truck, and others drive the rest.
import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, homeZoneOf, setToMidnightTz, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { summaryOf } from '../carrier/summaries.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import { CLEARED_AT_KM } from '../truck/devices/serial/obdAdapter.ts'
import { timeText } from '../weeks/week.ts'
import { fitAll } from './others.ts'
import { arrives, changesTo, isKilled, ROADS, takes } from './trucker.ts'
import { drive, note, openYard, sumOf, type Trucker, type Yard, type YardTruck } from './yard.ts'

/** Every ten seconds: the true odometers, and in which truck Dale sat. */
type Moment = { at: number; miles: Map<YardTruck, number>; seat?: YardTruck }
type World = { yard: Yard; dale: Trucker; moments: Moment[]; make: Make | 'none' }

const HOUR = 60 * MINUTE

export async function shifts(seed: number, days = 2): Promise<World> {
  const yard = openYard(seed, { from: '2026-06-10T06:30:20' })
  const { random, time, story } = yard
  const make = random.oneOf<World['make']>(['IOSiX', 'IOSiX', 'J1939', 'OBD-II', 'PT30', 'none'])
  equip(yard, make)
  story.push(`The devices: ${make}`)
  const moments: Moment[] = []
  const dale = await arrives(yard, 'Dale')
  const write = () =>
    moments.push({
      at: Date.now(),
      miles: new Map(yard.trucks.map((truck) => [truck, truck.truck.state.odometerKm / KM_CONV])),
      seat: dale.feet ? undefined : dale.truck,
    })
  write()
  setInterval(write, 10 * SECOND)
  const world = { yard, dale, moments, make }
  for (let left = days; left > 0; left--) {
    await works(world)
    if (left > 1) await rests(world)
  }
  await time.passes(16 * MINUTE)
  return world
}

function equip(yard: Yard, make: World['make']): void {
  const { trucks, carrier } = yard
  carrier.holdings.settings = { ...WITH_ENGINE_DEVICES }
  if (make === 'none') {
    carrier.holdings.settings = {}
    for (const truck of trucks) Object.assign(truck, { device: truck.device?.unplug(), isHeard: false })
    for (const asset of carrier.holdings.assets) asset.FI = ''
  } else if (make !== 'IOSiX') fitAll(yard, make)
}

async function works(world: World): Promise<void> {
  const { yard, dale } = world
  const { random, time, trucks } = yard
  if (random.chance(60)) dale.truck.truck.startEngine()
  void dale.hands.setCurrentDuty(ON_DUTY)
  await time.passes((2 + random.below(12)) * MINUTE)
  for (let left = 2 + random.below(2); left > 0; left--) {
    const isLast = left === 1
    const namesEarly = !isLast && random.chance(40)
    dale.leavesLogDriving = namesEarly
    await drive(yard, [dale], 4 + random.below(12))
    if (namesEarly) await time.passes(random.below(5) * MINUTE)
    else await time.passes((2 + random.below(25)) * MINUTE)
    if (random.chance(15)) await isKilled(yard, dale)
    if (isLast || random.chance(20)) continue
    dale.truck.truck.stopEngine()
    const next = random.oneOf(trucks.filter((one) => one !== dale.truck))
    // Only a device can tell the app that he has forgotten to name it.
    if (next.device && random.chance(25)) await changesTo(yard, dale, next)
    else await takes(yard, dale, next, random.oneOf(Object.keys(ROADS)))
    await time.passes((1 + random.below(5)) * MINUTE)
  }
  if (random.chance(60)) await corrects(world)
}

/** He turns some minutes of his day into a rest. */
async function corrects({ yard, dale }: World): Promise<void> {
  const { random, time } = yard
  const work = rowsOf(yard, dale).filter(
    ({ DUTYSTATUS, STARTTIME, ENDTIME }) =>
      DUTYSTATUS === ON_DUTY && STARTTIME >= todayMidnight() && ENDTIME - STARTTIME >= 4 * MINUTE,
  )
  if (work.length === 0) return
  const { STARTTIME } = random.oneOf(work)
  const [starttime, endtime] = [STARTTIME + random.below(2) * MINUTE, STARTTIME + 3 * MINUTE]
  note(yard, dale, `corrects ${timeText(starttime)} to ${timeText(endtime)}`)
  const place = { city: 'Joplin', state: 'MO', manualEdit: true }
  void dale.hands.layDutyOver({ status: OFF_DUTY, starttime, endtime, ...place }, { once: true })
  await time.passes(5 * MINUTE)
}

async function rests({ yard, dale }: World): Promise<void> {
  const { random, time, trucks } = yard
  const sleepsThere = random.chance(30)
  note(yard, dale, sleepsThere ? 'lies down in his truck' : 'goes home')
  void dale.hands.setCurrentDuty(sleepsThere ? SLEEPER : OFF_DUTY)
  await time.passes(2 * MINUTE)
  dale.truck.truck.stopEngine()
  if (random.chance(50)) await time.passes(8 * MINUTE)
  time.sleeps(dayDelta(todayMidnight(), 1) + (5 + random.below(2)) * HOUR - Date.now())
  for (const { truck, AN } of trucks) {
    if (random.chance(40) || (truck === dale.truck.truck && sleepsThere)) continue
    const miles = random.below(600)
    Object.assign(truck.state, { odometerKm: truck.state.odometerKm + miles * KM_CONV })
    yard.story.push(`${timeText(Date.now())} others have driven ${AN} ${miles} miles by night`)
  }
  // Its engine talks before his phone has begun the day.
  if (random.chance(50)) dale.truck.truck.startEngine()
  if (random.chance(30)) await isKilled(yard, dale)
  await time.passes((1 + random.below(6)) * MINUTE)
}

const rowsOf = ({ carrier, openedAt }: Yard, { driver }: Trucker): LogRow[] =>
  carrier.holdings.logs[driver.id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS <= ON_DUTY && STARTTIME > openedAt)
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)

/** How the device tells the truck's true odometer, if not as the dashboard does. */
const SCALES: Partial<Record<World['make'], (miles: number) => number>> = {
  'OBD-II': (miles) => miles - CLEARED_AT_KM / KM_CONV,
  J1939: (miles) => miles * 0.999743,
}

const TOLERANCE = 2

/** Compares the trucks' own odometers with each row of Dale's log, with each day at the carrier, and with what an officer reads. */
export async function faultsOfShifts(world: World): Promise<string[]> {
  const { yard, dale } = world
  const faults = rowFaults(world)
  for (
    let day = setToMidnightTz(yard.openedAt, homeZoneOf(-6));
    day <= todayMidnight();
    day = dayDelta(day, 1)
  ) {
    const asked = dale.hands.recapOf(day)
    await yard.time.passes(2 * SECOND)
    const { eLogDist, trucks } = await asked
    const driven = dale.drives.filter(({ from, to }) => to > day && from < dayDelta(day, 1))
    const miles = sumOf(driven.map(({ odometer, endOdometer }) => endOdometer - odometer))
    if (Math.abs(eLogDist - miles) > TOLERANCE * driven.length)
      faults.push(`An officer reads ${eLogDist} miles on ${timeText(day)}, not ${miles}`)
    faults.push(...carrierFaults(world, day, trucks))
  }
  return faults
}

/** Where Dale has left the truck, and where he has found it: in between, others may have driven it. */
function range({ moments }: World, truck: YardTruck, at: number): [number, number] {
  const sits = ({ seat }: Moment) => seat === truck
  const before = moments.findLast((moment) => moment.at <= at - 2 * MINUTE && sits(moment)) ?? moments[0]
  const after = moments.find((moment) => moment.at >= at + 2 * MINUTE && sits(moment)) ?? moments.at(-1)!
  return [before.miles.get(truck)!, after.miles.get(truck)!]
}

const dashboard = (miles: number) => miles

/** Where no engine tells an odometer, the phone counts from the one that it knew last, or from 0. */
function isOf({ make }: World, truck: YardTruck, odometer: number, [least, most]: [number, number]): boolean {
  const scales = [dashboard, SCALES[make] ?? dashboard]
  const isUntold = !truck.device || scales.some((scaled) => scaled(least) <= 0)
  return (
    isUntold ||
    scales.some((scaled) => odometer >= scaled(least) - TOLERANCE && odometer <= scaled(most) + TOLERANCE)
  )
}

function rowFaults(world: World): string[] {
  const { yard, dale } = world
  return rowsOf(yard, dale).flatMap(({ STARTTIME, ASSETID, ODOMETER, DUTYSTATUS }) => {
    const truck = yard.trucks.find(({ ID }) => ID === ASSETID)
    const what = `Row ${DUTYSTATUS} of ${timeText(STARTTIME)}`
    if (!truck) return [`${what} names no truck`]
    const drive = dale.drives.find(({ from, to }) => from < STARTTIME + MINUTE && STARTTIME < to - MINUTE)
    const known = range(world, truck, STARTTIME)
    return [
      ...(DUTYSTATUS === DRIVING && drive && drive.truck !== truck
        ? [`${what} was driven in ${drive.truck.AN}`]
        : []),
      ...(isOf(world, truck, ODOMETER, known)
        ? []
        : [`${what} tells ${ODOMETER} in ${truck.AN}, not ${known.map(Math.round).join(' to ')}`]),
    ]
  })
}

type Read = { assetid: number; lowest: number; highest: number }[]

/** The carrier has the day's last truck. Today's last odometer may be that of the moment at which he last changed something in his papers. */
function carrierFaults({ yard, dale }: World, day: number, read: Read): string[] {
  const asked = { carrier: yard.carrier.holdings, driver: dale.driver, zone: homeZoneOf(-6) }
  const { TRACTORID, STARTODOMETER, ENDODOMETER } = summaryOf(asked, day)
  const shown = read.find(({ assetid }) => assetid === Number(TRACTORID))
  const [start, end] = [Number(STARTODOMETER), Number(ENDODOMETER)]
  const isEnd = (miles: number) =>
    day === todayMidnight() ? end >= start && end <= miles + TOLERANCE : Math.abs(end - miles) <= TOLERANCE
  return !shown || (Math.abs(start - shown.lowest) <= TOLERANCE && isEnd(shown.highest))
    ? []
    : [
        `The carrier has ${TRACTORID} ${start}-${end} for ${timeText(day)}, an officer reads ${JSON.stringify(shown)}`,
      ]
}

/** Dale's log, for whoever searches a fault. */
export const rowsToRead = ({ yard, dale }: World): string[] =>
  rowsOf(yard, dale).map(
    ({ STARTTIME, DUTYSTATUS, ASSETID, ODOMETER }) =>
      `${timeText(STARTTIME)} ${DUTYSTATUS} ${ASSETID} ${ODOMETER}`,
  )
