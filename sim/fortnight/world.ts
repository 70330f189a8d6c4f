// Drivers with their phones, the carrier's trucks, and the cars in which the drivers come and go.
import { onTestFinished, vi } from 'vitest'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import type { Fix } from '../../src/platform/senses/position.ts'
import { timezoneList } from '../../src/records/app/timezoneList.ts'
import type { Carrier } from '../carrier/carrier.ts'
import { openCarrier } from '../carrier/carrier.ts'
import { type Driver, WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import { type App, endRun, type Handset, newHandset, startApp } from '../restart/startApp.ts'
import type { Spot } from '../rounds/roads.ts'
import { besidePhones, inPhone, partOf, type Sleeper } from '../timers.ts'
import { type EngineDevice, engineDevice, type Make } from '../truck/devices/engineDevice.ts'
import { isListed, ROADS, usesAccessPoint } from '../truck/equip.ts'
import { simulatedTruck, type Truck } from '../truck/truck.ts'
import type { Entry } from '../weeks/papers/entries.ts'
import { timeText } from '../weeks/week.ts'
import { airAround } from './air.ts'
import { type Habit, hasHabits } from './carriers.ts'
import { type Clock, worldClock } from './clock.ts'
import { type Diary, newDiary } from './diary.ts'
import { CARRIED, LISTED, PLACES, placeInYard } from './places.ts'

export type Vehicle = {
  name: string
  /** The carrier's id; 0 for a driver's own car. */
  id: number
  truck: Truck
  device?: EngineDevice
  /** What its device says reaches the phones nearby. */
  air?: ReturnType<typeof airAround>
  /** Who sits at the wheel. */
  wheel?: Person
  /** By a ferry or a tow truck. */
  isCarried?: boolean
  /** Its odometer when the fortnight began. */
  firstKm: number
}

/** Of several phones, he has one in hand. They sleep at the same times. */
export type InHand = {
  called: 'phone' | 'other phone' | 'tablet'
  handset: Handset
  /** Missing while it is off. */
  app?: App
  hands: typeof import('./hands.ts')
  radio?: {
    radio: App['phone']['bluetoothLe']
    serial: App['phone']['bluetoothSerial']
    wifi: App['phone']['wifi']
  }
}

export type Person = Sleeper &
  InHand & {
    name: string
    driver: Driver
    /** Those that he has left somewhere, on or off. */
    left: InHand[]
    /** When he took the present one, if it isn't his first. */
    phoneSince?: number
    /** Until then he reads no question. */
    readsFrom?: number
    /** Of each minute, the app runs ten seconds. */
    runsByTurns?: boolean
    /** What he has entered beside his duties, as `paperwork.ts` tells it. */
    entries: Set<Entry>
    /** The office's messages that he has opened. */
    opened: Set<number>
    /** How many hours the office has planned for today. */
    stops: number
    /** When each of his working days began, by its midnight. It may go on over the next one. */
    days: Map<number, number>
    /** When he is due where his office has sent him while he had no network. */
    dueAnew?: number
    /** Where he sits. On foot he is at his `spot`. */
    vehicle?: Vehicle
    spot: Spot
    /** The last position that his phone could have told, asleep or not. */
    fix?: Fix
    hasNetwork: boolean
  }

export type World = {
  clock: Clock
  /** When the fortnight began. */
  since: number
  carrier: Carrier
  make: Make | 'none'
  vehicles: Vehicle[]
  people: Person[]
  diary: Diary
  /** Of all drivers: no two have the same number. */
  entries: Entry[]
  story: string[]
  /** What his readers were told falsely. */
  faults: string[]
  /** How many ms the phones' clocks are ahead. The satellites' isn't. */
  aheadBy: number
}

export const [, EASTERN, CENTRAL] = timezoneList
/** An OBD-II adapter counts from `CLEARED_AT_KM` on. */
const TRUCKS_KM = [412_618, 398_204, 431_377]

export const isAwake = ({ isAsleep, app }: Person) => !isAsleep && app !== undefined && !app.life.isDead()
const isMoving = ({ truck: { state } }: Vehicle) => state.speedKmh > 0 || state.ignition

/** The carrier's trucks stand in the yard, with devices of this make. Nobody has come to work yet. */
export function openWorld(start: string, make: World['make'], habits: Habit[] = []): World {
  const edition = { ...DEFAULTS.edition, ...(make === 'PT30' && { pacificTrackEnabled: 1 }) }
  vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition })
  setHomeTimeZone(-6, false)
  const clock = worldClock(start, () => !world.people.some(isAwake) && !world.vehicles.some(isMoving))
  onTestFinished(() => {
    for (const { app } of world.people.flatMap((person) => [person, ...person.left])) endRun(app)
    vi.unstubAllGlobals()
  })
  const carrier = openCarrier()
  const { holdings } = carrier
  holdings.isRegular = false
  holdings.settings = { ShowViolationRoadside: 1 }
  holdings.places.push(...LISTED.map((place) => ({ ...place })))
  if (make !== 'none') Object.assign(holdings.settings, WITH_ENGINE_DEVICES, ROADS[make])
  const isKnown = make !== 'none' && isListed(make)
  const hasWifi = make !== 'none' && usesAccessPoint(make)
  const world: World = {
    clock,
    since: Date.now(),
    carrier,
    make,
    vehicles: [],
    people: [],
    diary: newDiary(),
    entries: [],
    story: [],
    faults: [],
    aheadBy: 0,
  }
  const trucks = holdings.assets.filter(({ VIN, AN }) => VIN && AN.startsWith('Truck'))
  for (const [place, asset] of trucks.entries()) {
    const serial = hasWifi ? `411${asset.ID}` : asset.FI || '98CDAC5E0207'
    asset.FI = isKnown ? serial : ''
    const truck = parks(world, asset.AN, { vin: asset.VIN, odometerKm: TRUCKS_KM[place] }, asset.ID)
    if (make !== 'none') fits(world, truck, make, serial)
    // The carrier's logs of the last two weeks end where these trucks stand.
    const logs = Object.values(holdings.logs).flat()
    const own = logs.filter(({ ASSETID, ODOMETER }) => ASSETID === asset.ID && ODOMETER)
    const ahead = Math.max(...own.map(({ ODOMETER }) => ODOMETER)) - milesOf(truck)
    for (const row of own) row.ODOMETER -= ahead
  }
  hasHabits(carrier, habits)
  return world
}

export const milesOf = ({ truck }: Vehicle) => Math.round(truck.state.odometerKm / 1.609344)

export function parks(
  world: World,
  name: string,
  known: { vin: string; odometerKm: number },
  id = 0,
): Vehicle {
  const vehicle = { name, id, firstKm: known.odometerKm } as Vehicle
  const moved = (fix: Fix) => {
    const speed = vehicle.isCarried && { speedMetersPerSecond: CARRIED }
    for (const person of world.people)
      if (person.vehicle === vehicle) isAt(world, person, { ...fix, ...speed })
  }
  // Somebody may call a taxi while his phone sleeps.
  const truck = besidePhones(() => simulatedTruck(moved, known))
  const { lat, lon } = placeInYard(world.vehicles.length)
  truck.standAt(lat, lon)
  vehicle.truck = truck
  truck.secondPassed.on(() => {
    const riders = world.people.filter((person) => person.vehicle === vehicle).map((person) => person.name)
    world.diary.second(name, vehicle.wheel?.name, riders, truck.state)
  })
  world.vehicles.push(vehicle)
  return vehicle
}

export function fits(world: World, vehicle: Vehicle, make: Make, serial: string): void {
  const hears = (person: Person) => person.radio && (!person.app || isAwake(person) || person.runsByTurns)
  vehicle.air = airAround(vehicle.truck, () =>
    world.people.filter(hears).map((person) => ({ ...person.radio!, spot: spotOf(person) })),
  )
  plugsIn(vehicle, engineDevice(make, serial, vehicle.truck))
  besidePhones(() => setInterval(vehicle.air!.settle, 5 * SECOND))
}

export function plugsIn(vehicle: Vehicle, device: EngineDevice): void {
  vehicle.device = device
  device.meets(vehicle.air!.phones)
  device.plugIn()
}

const spotOf = ({ vehicle, spot }: Person) => ({
  headingDegrees: 0,
  town: '',
  ...(vehicle?.truck.state.spot ?? spot),
})

/** His phone is with him. */
function isAt(world: World, person: Person, fix: Fix): void {
  Object.assign(person, { fix, spot: { lat: fix.lat, lon: fix.lon } })
  if (isAwake(person))
    inPhone(person, () => person.app!.phone.position.moveTo({ ...fix, at: fix.at - world.aheadBy }))
}

/** It may have ridden far while it slept. */
export function wakes(world: World, person: Person): void {
  person.isAsleep = false
  if (person.fix) isAt(world, person, { ...person.fix, at: Date.now() })
  world.clock.wakes(person)
}

/** His own car stands at his home. */
export function comes(world: World, name: string): Person {
  const car = parks(world, `${name}'s car`, { vin: '', odometerKm: 61_000 })
  const person: Person = {
    ...{ name, driver: world.carrier.driver(name), handset: newHandset(name) },
    ...{ hands: undefined as never, vehicle: car, spot: PLACES.home, hasNetwork: true },
    ...{
      isAsleep: false,
      held: new Set(),
      entries: new Set(),
      opened: new Set(),
      stops: 0,
      days: new Map(),
      left: [],
      called: 'phone',
    },
  }
  car.truck.standAt(PLACES.home.lat, PLACES.home.lon)
  car.wheel = person
  person.driver.coDriver = 0
  const trailer = world.carrier.holdings.assets.find(({ ID }) => ID === person.driver.trailer)!.AN
  world.diary.loads.push({ who: name, at: 0, document: person.driver.document, trailer })
  world.people.push(person)
  setInterval(() => {
    const still = { at: Date.now(), accuracyMeters: 6, speedMetersPerSecond: 0, headingDegrees: 0 }
    if (!person.vehicle) isAt(world, person, { ...person.spot, ...still })
  }, 5 * SECOND)
  return person
}

/** The office has named them a team, with a truck for both. */
export function areTeam({ carrier, people: [one, other] }: World): void {
  one.driver.coDriver = other.driver.id
  other.driver.coDriver = one.driver.id
  other.driver.truck = one.driver.truck
  carrier.holdings.tellsWhoDrives = true
}

export function note({ story }: World, { name }: { name: string }, text: string): void {
  story.push(`${timeText(Date.now())} ${name} ${text}`)
}

export async function opensApp(world: World, person: Person): Promise<void> {
  endRun(person.app)
  Object.assign(person, { isAsleep: false, app: undefined })
  // What another phone of his has to do goes on.
  if (person.left.length > 0) world.clock.wakes(person)
  person.held.clear()
  if (world.make !== 'none' && usesAccessPoint(world.make)) person.handset.device.is.version = '9'
  await world.clock.standsStill(() =>
    inPhone(person, async () => {
      const app = await startApp(person.handset, world.carrier, {
        besideOthers: true,
        meets({ bluetoothLe, bluetoothSerial, wifi, network, http }) {
          network.switchTo(person.hasNetwork ? '4g' : 'none')
          const { server } = http
          http.server = (...asked) => (network.kind() === 'none' ? undefined : server(...asked))
          http.timeAt = async () => (network.kind() === 'none' ? undefined : Date.now() - world.aheadBy)
          person.radio = {
            radio: partOf(person, bluetoothLe),
            serial: partOf(person, bluetoothSerial),
            wifi: partOf(person, wifi),
          }
          for (const { air } of world.vehicles) air?.settle()
        },
      })
      // Imported now, as a later import would give those of another run.
      person.hands = await import('./hands.ts')
      person.app = app
    }),
  )
  await world.clock.passes(10 * SECOND)
}

export async function signsIn(world: World, person: Person, zone = CENTRAL): Promise<void> {
  const { clock } = world
  note(world, person, 'signs in')
  const signedIn = inPhone(person, () => person.app!.signIn(person.driver)).then(
    () => true,
    () => false,
  )
  await clock.passes(5 * SECOND)
  inPhone(person, () => person.app!.choosesZone(zone))
  await clock.passes(SECOND)
  // The carrier hasn't answered: he tries again.
  if (!(await signedIn)) return signsIn(world, person, zone)
  await clock.passes(MINUTE)
}
