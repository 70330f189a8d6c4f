import { vi } from 'vitest'
import { KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { setHomeTimeZone } from '../../src/core/time/clock.ts'
import { type Carrier, openCarrier } from '../carrier/carrier.ts'
import { type Asset, type Driver, firstAssets, WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import { type Random, randomFrom } from '../random.ts'
import { type App, type Handset, newHandset } from '../restart/startApp.ts'
import { type SteppedTime, steppedTime } from '../time.ts'
import { type EngineDevice, engineDevice } from '../truck/devices/engineDevice.ts'
import { simulatedTruck, type Truck } from '../truck/truck.ts'
import { timeText } from '../weeks/week.ts'
import { airAround } from './air.ts'

export type YardTruck = Asset & {
  truck: Truck
  device?: EngineDevice
  /** A phone has been able to hear its odometer all day. */
  isHeard: boolean
  settleAir(): void
}

/** Of one driver in one truck. */
export type Drive = { truck: YardTruck; from: number; to: number; odometer: number }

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
  /** Where he sits, or last sat. */
  truck: YardTruck
  drives: Drive[]
  /** When he took this truck. */
  odometer: number
  /** As he entered it last. */
  load: Load
}

export type Yard = {
  random: Random
  time: SteppedTime
  carrier: Carrier
  trucks: YardTruck[]
  truckers: Trucker[]
  story: string[]
}

/** Far enough from one another to tell whose odometer one reads. */
const ODOMETERS_KM = [412_618, 188_204, 301_377]

/** Along the road from where they stand. */
const GATE_KM = 0.4

/** Truck 118 and Truck 124 carry a device, Truck 207 none. They stand side by side. */
export function openYard(seed: number): Yard {
  setHomeTimeZone(-6, false)
  const time = steppedTime()
  vi.clearAllTimers()
  time.is('2026-06-10T06:00:20')
  const carrier = openCarrier()
  Object.assign(carrier.holdings.settings, WITH_ENGINE_DEVICES)
  const yard: Yard = { random: randomFrom(seed), time, carrier, trucks: [], truckers: [], story: [] }
  const assets = firstAssets().filter(({ VIN, AN }) => VIN && AN.startsWith('Truck'))
  yard.trucks = assets.map((asset, place) => parks(yard, asset, ODOMETERS_KM[place]))
  setInterval(() => {
    for (const truck of yard.trucks) truck.settleAir()
  }, SECOND)
  return yard
}

function parks(yard: Yard, asset: Asset, odometerKm: number): YardTruck {
  const riders = () => yard.truckers.filter(({ app }) => !app.life.isDead())
  const truck = simulatedTruck(
    (fix) => {
      for (const rider of riders()) if (rider.truck.truck === truck) rider.app.phone.position.moveTo(fix)
    },
    { vin: asset.VIN, odometerKm },
  )
  const air = airAround(truck, () =>
    riders().map((rider) => ({ radio: rider.app.phone.bluetoothLe, truck: rider.truck.truck })),
  )
  const device = asset.FI ? engineDevice('IOSiX', asset.FI, truck) : undefined
  device?.meets(air.phones)
  device?.plugIn()
  return { ...asset, truck, device, isHeard: device !== undefined, settleAir: air.settle }
}

export const newTrucker = (yard: Yard, name: string): Omit<Trucker, 'app' | 'hands'> => {
  const driver = yard.carrier.driver(name)
  const truck = yard.trucks.find(({ ID }) => ID === driver.truck)!
  const trailer = yard.carrier.holdings.assets.find(({ ID }) => ID === driver.trailer)!.AN
  const load = { document: driver.document, trailer }
  return {
    driver,
    handset: newHandset(name),
    truck,
    odometer: milesOf(truck),
    drives: [],
    load,
    isOffline: false,
  }
}

export function note(yard: Yard, trucker: Trucker, text: string): void {
  yard.story.push(`${timeText(Date.now())} ${trucker.driver.name.split(' ')[0]} ${text}`)
}

/** Out on the road and back to their places, one behind the other. */
export async function drive(yard: Yard, truckers: Trucker[], minutes: number): Promise<void> {
  for (const trucker of truckers) {
    note(yard, trucker, `drives off in ${trucker.truck.AN}`)
    trucker.drives.push({ truck: trucker.truck, from: Date.now(), to: 0, odometer: milesOf(trucker.truck) })
    trucker.truck.truck.drive()
    await yard.time.passes(MINUTE)
  }
  await yard.time.passes(minutes * MINUTE)
  for (const { truck } of truckers) truck.truck.turn()
  const onTheRoad = new Set(truckers)
  while (onTheRoad.size > 0) {
    await yard.time.passes(5 * SECOND)
    for (const trucker of onTheRoad) if (comesHome(yard, trucker)) onTheRoad.delete(trucker)
  }
}

/** Nobody enters a yard at full speed. */
function comesHome(yard: Yard, trucker: Trucker): boolean {
  const { truck } = trucker.truck
  const { km = 0, isDriving } = truck.saved()
  if (isDriving && km < GATE_KM) truck.crawl()
  if (isDriving) return false
  trucker.drives.at(-1)!.to = Date.now()
  note(yard, trucker, `is back with ${milesOf(trucker.truck)} miles`)
  return true
}

export const milesOf = ({ truck }: YardTruck) => Math.round(truck.state.odometerKm / KM_CONV)
