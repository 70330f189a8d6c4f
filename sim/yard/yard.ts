import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { type Carrier, openCarrier } from '../carrier/carrier.ts'
import { type Asset, type Driver, firstAssets, TRUCK, WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { Row } from '../carrier/holdings.ts'
import { type App, type Handset, newHandset } from '../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../time.ts'
import { type EngineDevice, engineDevice, type Make } from '../truck/devices/engineDevice.ts'
import { type SavedTruck, simulatedTruck, type Truck } from '../truck/truck.ts'
import { timeText } from '../weeks/week.ts'
import { airAround } from './air.ts'
import { type Feet, spotAt, walkOn } from './feet.ts'

export type YardTruck = Asset & {
  truck: Truck
  device?: EngineDevice
  /** The truck's device has worked, and stayed in this truck, all the time. */
  isHeard: boolean
  settleAir(): void
  /** The workshop puts another device in, of the same make if none is named. A `used` one brings the records that no phone has fetched. */
  exchangeDevice(serial: string, used?: EngineDevice, make?: Make): void
}

export type Drive = {
  truck: YardTruck
  from: number
  to: number
  odometer: number
  endOdometer: number
  hasDevice: boolean
  /** The app may have put the driver into another truck, as it may once. At this time he had corrected it. */
  correctedAt?: number
  /** Nobody counted the miles: the truck has no device, and the driver's phone was off on the way. */
  isUncounted?: true
  /** The truck that the app believed the driver in, as he hadn't named this one. Its id is 0 if he had named none. */
  named?: YardTruck
}

/**
 * A day that is over, with the odometer of the driver's truck. `first`: when he took the truck, and when he first drove it. `last`: after
 * his last drive, and at midnight.
 */
export type TruckDay = {
  day: number
  truck: YardTruck
  isDriven: boolean
  first: [number, number]
  last: [number, number]
}

/** The number of the shipping document, and the trailer's name. */
export type Load = { document: string; trailer: string }

export type Trucker = {
  driver: Driver
  handset: Handset
  app: App
  hands: typeof import('./hands.ts')
  isOffline: boolean
  /** The id of the truck that the app showed the driver last. */
  told?: number
  /** He doesn't tap On Duty when he arrives. */
  leavesLogDriving?: boolean
  /** If the app offers this truck, the driver takes it. */
  means?: string
  /** The truck in which the driver sits, or sat last. */
  truck: YardTruck
  /** Set while the driver is on foot. He has his phone with him. */
  feet?: Feet
  drives: Drive[]
  /** The truck's odometer when the driver first took it today, or after his last drive of the day before. */
  odometer: number
  /** The same of each truck that he has had today. */
  found: Map<YardTruck, number>
  days: TruckDay[]
  /** What the driver entered last. */
  load: Load
}

export type Yard = {
  time: SteppedTime
  carrier: Carrier
  openedAt: number
  trucks: YardTruck[]
  strangers: YardTruck[]
  truckers: Trucker[]
  /** Phones are short of memory: they kill the app after each thing that a driver does, and on the way. */
  killsApps?: boolean
  story: string[]
}

/** They are so far apart that an odometer shows which truck it is. */
const ODOMETERS_KM = [412_618, 188_204, 301_377]

/** How far along the road from the trucks the yard's gate is. */
export const GATE_KM = 0.4

type Opening = { from?: string; settings?: Row }

/** Truck 118 and Truck 124 carry a device, Truck 207 none. They stand side by side. */
export function openYard({ from = '2026-06-10T06:00:20', settings }: Opening = {}): Yard {
  setHomeTimeZone(-6, false)
  const time = steppedTime()
  time.is(from)
  const carrier = openCarrier()
  Object.assign(carrier.holdings.settings, settings ?? WITH_ENGINE_DEVICES)
  const yard: Yard = {
    ...{ time, carrier, openedAt: Date.now() },
    ...{ trucks: [], strangers: [], truckers: [], story: [] },
  }
  const assets = firstAssets().filter(({ VIN, AN }) => VIN && AN.startsWith('Truck'))
  yard.trucks = assets.map((asset, place) => parks(yard, asset, { odometerKm: ODOMETERS_KM[place] }))
  // The carrier's logs of the last two weeks have other odometers. They are shifted, so that they end where these trucks stand.
  for (const log of Object.values(carrier.holdings.logs)) {
    const last = log.findLast((row) => row.ODOMETER)
    const truck = yard.trucks.find(({ ID }) => ID === last?.ASSETID)
    const ahead = truck && last ? last.ODOMETER - milesOf(truck) : 0
    for (const row of log) if (row.ODOMETER) row.ODOMETER -= ahead
  }
  let today = todayMidnight()
  setInterval(() => {
    for (const truck of [...yard.trucks, ...yard.strangers]) truck.settleAir()
    for (const trucker of yard.truckers) walkOn(trucker)
    if (today === todayMidnight()) return
    for (const trucker of yard.truckers) endDay(trucker, today)
    today = todayMidnight()
  }, SECOND)
  return yard
}

function endDay(trucker: Trucker, day: number): void {
  const { truck, odometer, drives } = trucker
  const atMidnight = milesOf(truck)
  const last = drives.findLast((drive) => drive.truck === truck && drive.to > day)
  const isUnderWay = last?.to === Infinity
  const ended = isUnderWay ? atMidnight : (last?.endOdometer ?? odometer)
  trucker.days.push({
    ...{ day, truck, isDriven: last !== undefined },
    ...{ first: firstOdometers(trucker), last: [ended, atMidnight] },
  })
  // Somebody else may drive the truck at midnight. The driver's new day begins with the odometer at which his last one ended.
  trucker.odometer = ended
  trucker.found = new Map([[truck, ended]])
}

/**
 * The truck's odometer when the driver took it, and when he first drove it: others may have driven it in between. Drives in which the app
 * had put him into another truck don't count.
 */
export function firstOdometers({ truck, odometer, drives }: Trucker): [number, number] {
  const own = drives.filter((drive) => drive.truck === truck && !drive.correctedAt)
  const elsewhere = drives
    .filter(({ named }) => named === truck)
    .map((drive) => drive.endOdometer - drive.odometer)
  // The driver has forgotten to name a truck meanwhile. The day may have that one's miles, or have begun anew when he came back.
  if (elsewhere.length > 0 && own.length > 0)
    return [
      odometer - sumOf(elsewhere) - MILES_TO_A_TRUCK,
      Math.max(odometer, ...own.map((drive) => drive.odometer)) + MILES_TO_A_TRUCK,
    ]
  const first = own.find((drive) => drive.odometer >= odometer)
  if (first) return [odometer, first.odometer]
  // The driver hasn't driven the truck since. His phone may be too far away to hear its engine, and then knows only where he has left it.
  return [Math.min(odometer, own.at(-1)?.endOdometer ?? odometer), milesOf(truck)]
}

/** So far has a truck gone when the app has found out by the carrier's list which one it is. */
export const MILES_TO_A_TRUCK = 4

export const sumOf = (all: number[]) => all.reduce((sum, one) => sum + one, 0)

export function parks(yard: Yard, asset: Asset, saved: SavedTruck): YardTruck {
  const riders = () => yard.truckers.filter(({ app }) => !app.life.isDead())
  const truck = simulatedTruck(
    (fix) => {
      for (const { feet, truck: own, app } of riders())
        if (own.truck === truck && !feet) app.phone.position.moveTo(fix)
    },
    { vin: asset.VIN, ...saved },
  )
  const air = airAround(truck, () =>
    riders().map(({ app, feet, truck: own }) => ({
      radio: app.phone.bluetoothLe,
      serial: app.phone.bluetoothSerial,
      spot: feet ? spotAt(feet.km) : own.truck.state.spot,
    })),
  )
  function plugIn(serial: string, used?: EngineDevice, make: Make = 'IOSiX'): EngineDevice {
    const device = engineDevice(make, serial, truck, used?.saved())
    device.meets(air.phones)
    device.plugIn()
    return device
  }
  const device = asset.FI ? plugIn(asset.FI) : undefined
  return {
    ...{ ...asset, truck, device, isHeard: device !== undefined, settleAir: air.settle },
    exchangeDevice(serial, used, make) {
      this.device?.unplug()
      this.device = plugIn(serial, used, make ?? used?.make ?? this.device?.make)
    },
  }
}

export const newTrucker = (yard: Yard, name: string): Omit<Trucker, 'app' | 'hands'> => {
  const driver = yard.carrier.driver(name)
  const truck = yard.trucks.find(({ ID }) => ID === driver.truck) ?? ownCar(yard)
  const trailer = yard.carrier.holdings.assets.find(({ ID }) => ID === driver.trailer)!.AN
  const load = { document: driver.document, trailer }
  return {
    driver,
    handset: newHandset(name),
    truck,
    odometer: milesOf(truck),
    found: new Map([[truck, milesOf(truck)]]),
    drives: [],
    days: [],
    load,
    isOffline: false,
  }
}

/** A driver to whom the carrier has named no truck comes in his own car. */
const ownCar = (yard: Yard): YardTruck =>
  parks(
    yard,
    {
      ID: 0,
      AN: 'his own car',
      AT: TRUCK,
      VIN: '',
      OVIN: '',
      LP: '',
      FI: '',
      BOB: '',
      CAG: 0,
      DOD: 0,
      EOD: 0,
    },
    { odometerKm: 61_000 },
  )

export function note(yard: Yard, trucker: Trucker, text: string): void {
  yard.story.push(`${timeText(Date.now())} ${trucker.driver.name.split(' ')[0]} ${text}`)
}

/** The drivers drive out on the road, a minute apart, and back to their places. `onTheWay` runs halfway out. */
export async function drive(
  yard: Yard,
  truckers: Trucker[],
  minutes: number,
  onTheWay = () => Promise.resolve(),
): Promise<void> {
  for (const trucker of truckers) {
    note(yard, trucker, `drives off in ${trucker.truck.AN}`)
    const { truck } = trucker
    const odometer = milesOf(truck)
    const hasDevice = truck.device?.state.isPlugged === true
    trucker.drives.push({ truck, from: Date.now(), to: Infinity, odometer, endOdometer: odometer, hasDevice })
    truck.truck.drive()
    await yard.time.passes(MINUTE)
  }
  await yard.time.passes((minutes * MINUTE) / 2)
  await onTheWay()
  await yard.time.passes((minutes * MINUTE) / 2)
  const ownTrucks = truckers.map(({ truck }) => truck)
  while (!hasRoadAlone(yard, ownTrucks)) await yard.time.passes(5 * SECOND)
  for (const { truck } of ownTrucks) truck.turn()
  const onTheRoad = new Set(truckers)
  while (onTheRoad.size > 0) {
    await yard.time.passes(5 * SECOND)
    for (const trucker of onTheRoad) if (comesHome(yard, trucker)) onTheRoad.delete(trucker)
  }
}

const APART_KM = 0.5

/** Whether no other truck drives near these. A phone can't tell two trucks apart that drive side by side for miles. */
export const hasRoadAlone = ({ trucks, strangers }: Yard, own: YardTruck[]) =>
  [...trucks, ...strangers]
    .filter((other) => !own.includes(other) && other.truck.saved().isDriving)
    .every((other) => own.every((truck) => Math.abs(kmOf(other) - kmOf(truck)) > APART_KM))

/** How far along the road the truck is. */
export const kmOf = ({ truck }: YardTruck) => truck.saved().km ?? 0

/** Slows the truck down at the gate. When it stands at its place, the drive is over: true. */
function comesHome(yard: Yard, trucker: Trucker): boolean {
  const { truck } = trucker.truck
  const { km = 0, isDriving } = truck.saved()
  if (isDriving && km < GATE_KM) truck.crawl()
  if (isDriving) return false
  Object.assign(trucker.drives.at(-1)!, { to: Date.now(), endOdometer: milesOf(trucker.truck) })
  note(yard, trucker, `is back with ${milesOf(trucker.truck)} miles`)
  if (!trucker.leavesLogDriving) void trucker.hands.setCurrentDuty(ON_DUTY)
  return true
}

export const milesOf = ({ truck }: YardTruck) => Math.round(truck.state.odometerKm / KM_CONV)
