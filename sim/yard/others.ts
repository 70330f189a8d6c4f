// People without a phone of the carrier's: drivers of other companies, the workshop, and men who move the carrier's trucks about.
import { vi } from 'vitest'
import { DEFAULTS } from '../../src/core/buildSettings.ts'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { TRUCK } from '../carrier/company.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import { isListed, ROADS } from '../truck/equip.ts'
import { timeText } from '../weeks/week.ts'
import { PUMPS_KM } from './feet.ts'
import { GATE_KM, hasRoadAlone, kmOf, milesOf, parks, type Yard, type YardTruck } from './yard.ts'

const OF_NOBODY = { ID: -1, AT: TRUCK, OVIN: '', LP: '', BOB: '', CAG: 0, DOD: 0, EOD: 0 }
const STRANGERS = [
  { AN: 'a red truck', VIN: '3AKJHHDR2KSKB4471', FI: '98CDAC5E4471', odometerKm: 702_113, km: PUMPS_KM },
  { AN: 'a blue truck', VIN: '1M1AN07Y3GM025530', FI: '98CDAC5E5530', odometerKm: 555_020, km: 0 },
]

/** Two trucks of other companies: one stands at the pumps, one beside the carrier's trucks. Their devices are of the same make. */
export function strangersPark(yard: Yard): void {
  yard.strangers = STRANGERS.map(({ odometerKm, km, ...asset }) =>
    parks(yard, { ...OF_NOBODY, ...asset }, { odometerKm, km }),
  )
  for (const { truck } of yard.strangers) truck.startEngine()
}

/** Before the story begins, all trucks get devices of this make. */
export function fitAll({ carrier, trucks, strangers }: Yard, make: Make): void {
  const { settings, assets } = carrier.holdings
  Object.assign(settings, ROADS[make])
  if (!isListed(make)) for (const asset of assets) asset.FI = ''
  // The app and the carrier are of an edition that knows a PT30.
  const edition = { ...DEFAULTS.edition, pacificTrackEnabled: 1 }
  if (make === 'PT30') vi.stubGlobal('BUILD_SETTINGS', { ...DEFAULTS, edition })
  for (const truck of [...trucks, ...strangers]) {
    if (truck.device) truck.exchangeDevice(truck.device.serial, undefined, make)
    truck.isHeard &&= isListed(make)
  }
}

/** The workshop moves a device to another truck, and tells nobody. */
export function movesDevice(story: string[], from: YardTruck, to: YardTruck): void {
  from.isHeard = to.isHeard = false
  const device = from.device!
  story.push(`${timeText(Date.now())} the device of ${from.AN} is moved to ${to.AN}`)
  device.unplug()
  to.exchangeDevice(device.serial, device)
}

/** The workshop swaps the devices of two trucks, and tells nobody. */
export function swapsDevices(story: string[], one: YardTruck, other: YardTruck): void {
  const [ones, others] = [one.device!, other.device!]
  story.push(`${timeText(Date.now())} ${one.AN} and ${other.AN} swap their devices`)
  for (const device of [ones, others]) device.unplug()
  one.exchangeDevice(others.serial, others)
  other.exchangeDevice(ones.serial, ones)
}

/** Somebody drives the truck out on the road, turns after so many minutes, and brings it back. */
export function somebodyDrives(yard: Yard, truck: YardTruck, minutes = 12): void {
  const { truck: engine } = truck
  const say = (text: string) => yard.story.push(`${timeText(Date.now())} ${text}`)
  say(`somebody drives off in ${truck.AN}`)
  engine.drive()
  const turnsAt = Date.now() + minutes * MINUTE
  const care = setInterval(() => {
    const { isDriving, direction } = engine.saved()
    if (isDriving && direction === 1) {
      if (Date.now() > turnsAt && hasRoadAlone(yard, [truck])) engine.turn()
      return
    }
    if (isDriving && kmOf(truck) < GATE_KM) engine.crawl()
    if (isDriving) return
    clearInterval(care)
    say(`${truck.AN} is back with ${milesOf(truck)} miles`)
  }, SECOND)
}
