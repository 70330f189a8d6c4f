// Plays a short history such as `on duty; walks to the pumps; 5 minutes`. The driver is Dale. He signs in before his first step.
import { expect } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { pair } from '../carrier/holdings.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import { fitAll, movesDevice, somebodyDrives, strangersPark, swapsDevices } from './others.ts'
import {
  arrives,
  changesNetwork,
  drivesUnnamed,
  handsPhoneTo,
  isKilled,
  leavesPhoneOff,
  ROADS,
  signsOut,
  takes,
  writesPostTrip,
} from './trucker.ts'
import { getsIn, getsOut, walksToPumps } from './walks.ts'
import { drive, milesOf, note, openYard, type Trucker, type Yard, type YardTruck } from './yard.ts'

const truckNamed = ({ trucks, strangers }: Yard, name: string): YardTruck =>
  [...trucks, ...strangers].find(({ AN }) => AN === name)!

const listed = ({ carrier }: Yard, name: string) => carrier.holdings.assets.find(({ AN }) => AN === name)!

type CarriersStep = (yard: Yard, ...told: string[]) => unknown

const OF_CARRIER: Record<string, CarriersStep> = {
  'the carrier holds phones to their trucks'({ carrier }) {
    carrier.holdings.settings = { PendingEngineConnection: 4 }
  },
  'the carrier lists no devices'({ carrier }) {
    carrier.holdings.settings = { PendingEngineConnection: 4 }
    for (const asset of carrier.holdings.assets) asset.FI = ''
  },
  'the carrier lists neither devices nor VINs'({ carrier }) {
    carrier.holdings.settings = { PendingEngineConnection: 4 }
    for (const asset of carrier.holdings.assets) Object.assign(asset, { FI: '', VIN: '', OVIN: '' })
  },
  'the carrier lists no VINs'({ carrier }) {
    for (const asset of carrier.holdings.assets) Object.assign(asset, { VIN: '', OVIN: '' })
  },
  'the carrier rolls out (.*?)( slowly)?'({ carrier }, version, slowly) {
    Object.assign(carrier.holdings.settings, { UseBLEFWUpdate: 1, AndroidBLEUpdate: slowly ? 300 : 1 })
    carrier.holdings.switches.UPDATE_FW2 = version
  },
  'the carrier asks before a change of trucks'({ carrier }) {
    carrier.holdings.settings.ConfirmTruckChange = 1
  },
  'all devices are (OBD-II|J1939|PT30)': (yard, make) => fitAll(yard, make as Make),
  'phones are short of memory'(yard) {
    yard.killsApps = true
  },
  'the carrier has named him no truck'({ carrier }) {
    carrier.driver('Dale').truck = 0
  },
  'the device of (.*) is listed under (.*), too'(yard, name, other) {
    listed(yard, other).FI = truckNamed(yard, name).device!.serial
  },
  'the device of (.*) is listed under (.*)'(yard, name, other) {
    pair(yard.carrier.holdings, listed(yard, other).ID, truckNamed(yard, name).device!.serial)
  },
  '(.*) has the engine computer of (.*)'(yard, name, other) {
    Object.assign(truckNamed(yard, name).truck.state, { vin: truckNamed(yard, other).VIN })
  },
}

const ENGINE_STARTED = 132

type Step = (yard: Yard, dale: Trucker, ...told: string[]) => unknown

const OF_DALE: Record<string, Step> = {
  '(\\d+) minutes': ({ time }, _, minutes) => time.passes(Number(minutes) * MINUTE),
  midnight: ({ time }) => time.passes(dayDelta(todayMidnight(), 1) + 5 * MINUTE - Date.now()),
  '(on|off) duty': async ({ time }, { hands }, which) => {
    void hands.setCurrentDuty(which === 'on' ? ON_DUTY : OFF_DUTY)
    await time.passes(MINUTE)
  },
  'will forget to tap On Duty'(_, dale) {
    dale.leavesLogDriving = true
  },
  'gets out': getsOut,
  'gets in': getsIn,
  'walks to the pumps': walksToPumps,
  'drives (\\d+) minutes': (yard, dale, minutes) =>
    drive(yard, [dale], Number(minutes), async () => {
      if (yard.killsApps) await isKilled(yard, dale)
    }),
  'drives (\\d+) minutes, his phone off for (\\d+) of them': (yard, dale, minutes, off) =>
    drive(yard, [dale], Number(minutes), () => leavesPhoneOff(yard, dale, Number(off) * MINUTE)),
  'drives (\\d+) minutes from light to light': (yard, dale, minutes) =>
    fromLightToLight(yard, dale, Number(minutes)),
  'hands his phone to (.*)': handsPhoneTo,
  'signs out and in': signsOut,
  'his app is killed': isKilled,
  'has a tablet that is paired to (.*)'(yard, { hands }, name) {
    const { ID: assetID, device } = truckNamed(yard, name)
    return hands.changeTabletPair({ fobID: device!.serial, assetID, pluginType: 'V2' })
  },
  'somebody drives off in (.*)': (yard, _, name) => somebodyDrives(yard, truckNamed(yard, name)),
  'takes (.*?)( by the office)?': (yard, dale, name, byOffice) =>
    takes(yard, dale, truckNamed(yard, name), byOffice ? 'the office' : 'the manifest'),
  'drives (.*) for (\\d+) minutes without a word': (yard, dale, name, minutes) =>
    drivesUnnamed(yard, dale, truckNamed(yard, name), Number(minutes)),
  /** Dale names a truck to the app. He may sit in another one. */
  'names (.*)': async (yard, dale, name) => {
    note(yard, dale, `names ${name}`)
    dale.load.trailer = ''
    await ROADS['the manifest'](yard, dale, truckNamed(yard, name))
  },
  /** The app may have put Dale into another truck. He corrects that, and from now on the app must believe him. */
  async 'says again that it is his'(yard, dale) {
    const { truck, drives, app } = dale
    if (app.routeData.routeTractorID !== truck.ID) dale.load.trailer = ''
    // Halts for long enough to end the drive in his log.
    await yard.time.passes(7 * MINUTE)
    note(yard, dale, `says that he is in ${truck.AN}`)
    await ROADS['the manifest'](yard, dale, truck)
    for (const past of drives) past.correctedAt ??= Date.now()
  },
  'writes the post-trip of (.*)': (yard, dale, name) => writesPostTrip(yard, dale, truckNamed(yard, name)),
  async 'the device of (.*) tells (\\d+) km for (\\d+) seconds'(yard, _, name, km, seconds) {
    const { setUp } = truckNamed(yard, name).device!
    setUp.slipsToKm = Number(km)
    await yard.time.passes(Number(seconds) * SECOND)
    setUp.slipsToKm = undefined
  },
  'his phone is off for (\\d+) minutes': (yard, dale, minutes) =>
    leavesPhoneOff(yard, dale, Number(minutes) * MINUTE),
  'his phone finds no satellites'(_, { app }) {
    app.phone.position.trouble = 'no fix'
  },
  '(has no|has a) network': (yard, dale, how) => changesNetwork(yard, dale, how === 'has no'),
  'the device of (.*) sees no satellites'(yard, _, name) {
    truckNamed(yard, name).device!.setUp.seesSatellites = false
  },
  'the device of (.*) is exchanged': (yard, _, name) => truckNamed(yard, name).exchangeDevice('98CDAC5E7007'),
  'the device of (.*) is moved to (.*)': (yard, _, name, other) =>
    movesDevice(yard.story, truckNamed(yard, name), truckNamed(yard, other)),
  '(.*) and (.*) swap their devices': (yard, _, one, other) =>
    swapsDevices(yard.story, truckNamed(yard, one), truckNamed(yard, other)),
  'the device of (.*) (dies|works again)': (yard, _, name, how) => {
    const truck = truckNamed(yard, name)
    truck.isHeard = false
    if (how === 'dies') truck.device!.unplug()
    else truck.device!.plugIn()
  },
  'may use his phone'(_, { hands }) {
    expect(hands.whyNotNow()).toBeUndefined()
  },
  'his log tells (\\d) engine starts?'({ carrier, openedAt }, { driver }, count) {
    const starts = carrier.holdings.logs[driver.id].filter(
      ({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === ENGINE_STARTED && STARTTIME > openedAt,
    )
    expect(starts).toHaveLength(Number(count))
  },
  'the carrier has (\\d+) minutes of (.*)'({ carrier, trucks }, _, minutes, name) {
    const { ID } = trucks.find(({ AN }) => AN === name)!
    const records = (carrier.holdings.received.engineRecords ?? []).filter(({ asset }) => asset === ID)
    expect(records.length).toBeGreaterThanOrEqual(Number(minutes))
  },
  'the device of (.*) runs (.*)'(yard, _, name, version) {
    expect(truckNamed(yard, name).device!.setUp.firmware).toBe(version)
  },
  async 'means (.*) when he is asked'(yard, dale, name) {
    dale.means = name
    await yard.time.passes(5 * MINUTE)
    dale.truck = truckNamed(yard, name)
    dale.odometer = milesOf(dale.truck)
  },
}

/** Dale drives through a town: he is never fast for half a minute. */
function fromLightToLight(yard: Yard, dale: Trucker, minutes: number): Promise<void> {
  const { truck } = dale.truck
  let seconds = 0
  const lights = setInterval(() => {
    seconds++
    if (seconds > minutes * 60) {
      clearInterval(lights)
      truck.drive()
    } else if (seconds % 45 === 1) truck.driveAt(40)
    else if (seconds % 45 === 25) truck.brake()
  }, SECOND)
  return drive(yard, [dale], minutes)
}

function found<Act>(steps: Record<string, Act>, words: string): { act: Act; told: string[] } | undefined {
  for (const [form, act] of Object.entries(steps)) {
    const parts = new RegExp(`^${form}$`).exec(words)
    if (parts) return { act, told: parts.slice(1) }
  }
  return undefined
}

export async function tell(history: string): Promise<Yard> {
  const yard = openYard({ from: '2026-06-10T22:30:20' })
  strangersPark(yard)
  for (const words of history.split('; ')) {
    const ofCarrier = found(OF_CARRIER, words)
    if (ofCarrier) {
      await ofCarrier.act(yard, ...ofCarrier.told)
      continue
    }
    const step = found(OF_DALE, words)
    if (!step) throw new Error(`Nobody knows how: ${words}`)
    if (yard.truckers.length === 0) await arrives(yard, 'Dale')
    const driver = () => yard.truckers.find(({ app }) => !app.life.isDead())!
    await step.act(yard, driver(), ...step.told)
    if (yard.killsApps) await isKilled(yard, driver())
  }
  // Time for the last uploads.
  await yard.time.passes(5 * MINUTE)
  return yard
}
