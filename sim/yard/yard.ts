import { vi } from 'vitest'
import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { type Carrier, openCarrier } from '../carrier/carrier.ts'
import { type Asset, type Driver, firstAssets, TRUCK, WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { Row } from '../carrier/holdings.ts'
import { type Random, randomFrom } from '../random.ts'
import { type App, type Handset, newHandset } from '../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../time.ts'
import { type EngineDevice, engineDevice } from '../truck/devices/engineDevice.ts'
import { type SavedTruck, simulatedTruck, type Truck } from '../truck/truck.ts'
import { timeText } from '../weeks/week.ts'
import { airAround } from './air.ts'
import { type Feet, spotAt, walkOn } from './feet.ts'

export type YardTruck = Asset & {
  truck: Truck
  device?: EngineDevice
  /** A phone has been able to hear its odometer all day. */
  isHeard: boolean
  settleAir(): void
  /** The workshop does. One that has been elsewhere brings the records that nobody has fetched. */
  exchangeDevice(serial: string, used?: EngineDevice): void
}

/** Of one driver in one truck. */
export type Drive = {
  truck: YardTruck
  from: number
  to: number
  odometer: number
  endOdometer: number
  hasDevice: boolean
  /** The app took him for another truck's driver, which it may once, until he set it right. */
  correctedAt?: number
  /** The truck has no device, and his phone was off on the way. */
  isUncounted?: true
  /** He had named no truck. */
  isUntold?: true
}

/** A day that is over, with what his truck counted: when he had taken it and first drove it, after his last drive, and at midnight. */
export type TruckDay = {
  day: number
  truck: YardTruck
  isDriven: boolean
  first: [number, number]
  last: [number, number]
}

/** The number of its document, and the name of its trailer. */
export type Load = { document: string; trailer: string }

export type Trucker = {
  driver: Driver
  handset: Handset
  app: App
  hands: typeof import('./hands.ts')
  isOffline: boolean
  /** What the app showed him last. */
  told?: number
  /** The truck that he takes when the app offers it. */
  means?: string
  /** Where he sits, or last sat. */
  truck: YardTruck
  /** He isn't in it, and has his phone with him. */
  feet?: Feet
  drives: Drive[]
  /** When he took this truck, or after his last drive of the day before. */
  odometer: number
  /** Those that are over. */
  days: TruckDay[]
  /** As he entered it last. */
  load: Load
}

export type Yard = {
  random: Random
  time: SteppedTime
  carrier: Carrier
  openedAt: number
  trucks: YardTruck[]
  /** Of other companies. */
  strangers: YardTruck[]
  truckers: Trucker[]
  /** Phones are short of memory: between any two things that a driver does, and on the way. */
  killsApps?: boolean
  story: string[]
}

/** Far enough from one another to tell whose odometer one reads. */
const ODOMETERS_KM = [412_618, 188_204, 301_377]

/** Along the road from where they stand. */
export const GATE_KM = 0.4

type Opening = { from?: string; settings?: Row }

/** Truck 118 and Truck 124 carry a device, Truck 207 none. They stand side by side. */
export function openYard(seed: number, { from = '2026-06-10T06:00:20', settings }: Opening = {}): Yard {
  setHomeTimeZone(-6, false)
  const time = steppedTime()
  vi.clearAllTimers()
  time.is(from)
  const carrier = openCarrier()
  Object.assign(carrier.holdings.settings, settings ?? WITH_ENGINE_DEVICES)
  const yard: Yard = {
    ...{ random: randomFrom(seed), time, carrier, openedAt: Date.now() },
    ...{ trucks: [], strangers: [], truckers: [], story: [] },
  }
  const assets = firstAssets().filter(({ VIN, AN }) => VIN && AN.startsWith('Truck'))
  yard.trucks = assets.map((asset, place) => parks(yard, asset, { odometerKm: ODOMETERS_KM[place] }))
  // The company tells its drivers' last two weeks as if all trucks counted alike.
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
  // Others may have it at midnight: his day begins where his last one ended.
  trucker.odometer = ended
}

/** Others may have driven it between, and the app may have had him in another one until he set it right. */
export function firstOdometers({ truck, odometer, drives }: Trucker): [number, number] {
  const own = drives.filter((drive) => drive.truck === truck && !drive.correctedAt)
  const first = own.find((drive) => drive.odometer >= odometer)
  if (first) return [odometer, first.odometer]
  // Far from it, his phone knows only where he has left it.
  return [Math.min(odometer, own.at(-1)?.endOdometer ?? odometer), milesOf(truck)]
}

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
      spot: feet ? spotAt(feet.km) : own.truck.state.spot,
    })),
  )
  function plugIn(serial: string, used?: EngineDevice): EngineDevice {
    const device = engineDevice('IOSiX', serial, truck, used?.saved())
    device.meets(air.phones)
    device.plugIn()
    return device
  }
  const device = asset.FI ? plugIn(asset.FI) : undefined
  return {
    ...{ ...asset, truck, device, isHeard: device !== undefined, settleAir: air.settle },
    exchangeDevice(serial, used) {
      this.device?.unplug()
      this.device = plugIn(serial, used)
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
    drives: [],
    days: [],
    load,
    isOffline: false,
  }
}

/** Whom the carrier has named no truck yet comes in it. */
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

/** Out on the road and back to their places, one behind the other. `onTheWay` happens halfway out. */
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

/** Two trucks that drive side by side for miles are one to a phone. */
export const hasRoadAlone = ({ trucks, strangers }: Yard, own: YardTruck[]) =>
  [...trucks, ...strangers]
    .filter((other) => !own.includes(other) && other.truck.saved().isDriving)
    .every((other) => own.every((truck) => Math.abs(kmOf(other) - kmOf(truck)) > APART_KM))

/** Along the road. */
export const kmOf = ({ truck }: YardTruck) => truck.saved().km ?? 0

/** Nobody enters a yard at full speed. */
function comesHome(yard: Yard, trucker: Trucker): boolean {
  const { truck } = trucker.truck
  const { km = 0, isDriving } = truck.saved()
  if (isDriving && km < GATE_KM) truck.crawl()
  if (isDriving) return false
  Object.assign(trucker.drives.at(-1)!, { to: Date.now(), endOdometer: milesOf(trucker.truck) })
  note(yard, trucker, `is back with ${milesOf(trucker.truck)} miles`)
  void trucker.hands.setCurrentDuty(ON_DUTY)
  return true
}

export const milesOf = ({ truck }: YardTruck) => Math.round(truck.state.odometerKm / KM_CONV)
