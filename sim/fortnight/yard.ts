// What becomes of the carrier's trucks and their devices while nobody tells the phones, in the words of `deeds.ts`.
import { expect } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { ENGINE_STARTED } from '../../src/records/log/elogRow.ts'
import { pair } from '../carrier/holdings.ts'
import { beside } from '../rounds/roads.ts'
import { type EngineDevice, engineDevice } from '../truck/devices/engineDevice.ts'
import { inspects, POST_TRIP } from './manifest.ts'
import { getsOut } from './travel.ts'
import { type Person, plugsIn, type Vehicle, type World } from './world.ts'

const truckNamed = ({ vehicles }: World, text: string) => vehicles.find(({ name }) => name === text)!

/** With what it has recorded in the truck before. */
const movesTo = (vehicle: Vehicle, { make, serial, saved }: EngineDevice) =>
  plugsIn(vehicle, engineDevice(make, serial, vehicle.truck, saved()))

function isMute({ diary }: World, { name: vehicle }: Vehicle): void {
  diary.mute.push({ vehicle, from: Date.now(), to: Infinity })
}

/** Out on the road and back. */
export async function isDriven({ clock }: World, { truck }: Vehicle, ...ways: number[]): Promise<void> {
  for (const meters of ways) {
    const { lat, lon } = beside(truck.state.spot, 0, meters)
    truck.driveTo(lat, lon)
    do await clock.passes(20 * SECOND)
    while (truck.state.speedKmh > 0)
  }
  truck.stopEngine()
}

export const YARD_DEEDS: Record<string, (world: World, person: Person, ...told: string[]) => unknown> = {
  /** Too far for his phone to hear his truck. */
  async 'walks away'({ clock }, person) {
    getsOut(person)
    for (let meters = 0; meters < 120; meters += 7) {
      person.spot = beside(person.spot, 0, -7)
      await clock.passes(5 * SECOND)
    }
  },
  /** In his place he stands some truck lengths further on. */
  'pulls up': (world, person) => person.vehicle?.wheel === person && isDriven(world, person.vehicle, 40),
  'somebody drives off in (.*)': (world, _, name) =>
    void isDriven(world, truckNamed(world, name), 10_000, -10_000),
  'his phone finds no satellites'(_, { app }) {
    app!.phone.position.trouble = 'no fix'
  },
  'may use his phone'(_, { hands }) {
    expect(hands.whyNotNow()).toBeUndefined()
  },
  'the office has given him no truck'(_, { driver }) {
    driver.truck = 0
  },
  'has a tablet that is paired to (.*)'(world, { hands }, name) {
    const { id: assetID, device } = truckNamed(world, name)
    return hands.changeTabletPair({ fobID: device!.serial, assetID, pluginType: 'V2' })
  },
  'writes the post-trip of (.*)': (world, person, name) =>
    inspects(world, person, truckNamed(world, name), POST_TRIP),
  'his log tells (\\d) engine starts?'({ carrier }, { driver }, count) {
    const starts = carrier.holdings.logs[driver.id].filter(
      ({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === ENGINE_STARTED && STARTTIME > Date.now() - 120 * MINUTE,
    )
    expect(starts).toHaveLength(Number(count))
  },
  'the carrier has (\\d+) minutes of (.*)'(world, _, minutes, name) {
    const { id } = truckNamed(world, name)
    const records = world.carrier.holdings.received.engineRecords ?? []
    expect(records.filter(({ asset }) => asset === id).length).toBeGreaterThanOrEqual(Number(minutes))
  },

  '(.*) and (.*) swap their devices'(world, _, ...names) {
    const [one, other] = names.map((name) => truckNamed(world, name))
    const isBusy = world.people.some(({ vehicle }) => vehicle === one || vehicle === other)
    if (!one.device || !other.device || isBusy) return
    const devices = [one.device, other.device]
    for (const device of devices) device.unplug()
    movesTo(one, devices[1])
    movesTo(other, devices[0])
  },
  'the device of (.*) is moved to (.*)'(world, _, from, to) {
    const [one, other] = [from, to].map((name) => truckNamed(world, name))
    const device = one.device!
    device.unplug()
    isMute(world, one)
    other.device?.unplug()
    movesTo(other, device)
  },
  'the device of (.*) is exchanged'(world, _, name) {
    const vehicle = truckNamed(world, name)
    const { device, truck } = vehicle
    device!.unplug()
    plugsIn(vehicle, engineDevice(device!.make, '98CDAC5E7007', truck))
  },
  'the device of (.*) is listed under (.*?)(, too)?'(world, _, name, other, too) {
    const { serial } = truckNamed(world, name).device!
    const { id } = truckNamed(world, other)
    const { holdings } = world.carrier
    if (too) holdings.assets.find(({ ID }) => ID === id)!.FI = serial
    else pair(holdings, id, serial)
  },
  '(.*) has the engine computer of (.*)'(world, _, name, other) {
    const { id } = truckNamed(world, other)
    const { VIN: vin } = world.carrier.holdings.assets.find(({ ID }) => ID === id)!
    Object.assign(truckNamed(world, name).truck.state, { vin })
  },
  'the device of (.*) dies'(world, _, name) {
    const vehicle = truckNamed(world, name)
    vehicle.device!.unplug()
    isMute(world, vehicle)
  },
  '(.*) has no device'(world, _, name) {
    const vehicle = truckNamed(world, name)
    vehicle.device!.unplug()
    isMute(world, vehicle)
    world.carrier.holdings.assets.find(({ ID }) => ID === vehicle.id)!.FI = ''
  },
  'the device of (.*) sees no satellites'(world, _, name) {
    truckNamed(world, name).device!.setUp.seesSatellites = false
  },
  'the device of (.*) runs (.*)'(world, _, name, version) {
    expect(truckNamed(world, name).device!.setUp.firmware).toBe(version)
  },
}
