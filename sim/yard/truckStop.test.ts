import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import type { Row } from '../carrier/holdings.ts'
import type { Make } from '../truck/devices/engineDevice.ts'
import { seeds } from '../weeks/beginning.ts'
import { timeText } from '../weeks/week.ts'
import { faultsOf } from './judge.ts'
import { fitAll, movesDevice, somebodyDrives, strangersPark } from './others.ts'
import { arrives, ROADS, takes } from './trucker.ts'
import { getsIn, getsOut, walksToPumps } from './walks.ts'
import { drive, openYard, type Trucker, type Yard, type YardTruck } from './yard.ts'

type Carrier = { name: string; settings: Row; listsDevices: boolean }

const CARRIERS: Carrier[] = [
  { name: 'lists its devices, and allows any', settings: WITH_ENGINE_DEVICES, listsDevices: true },
  { name: 'holds phones to their trucks', settings: { PendingEngineConnection: 4 }, listsDevices: true },
  { name: 'lists no devices', settings: { PendingEngineConnection: 4 }, listsDevices: false },
  { name: 'lists no devices, and reads VINs', settings: WITH_ENGINE_DEVICES, listsDevices: false },
]

type Happening = (yard: Yard, trucker: Trucker) => void | Promise<void>

const isFree = ({ truckers }: Yard, truck: YardTruck) =>
  !truck.truck.saved().isDriving && !truckers.some((other) => other.truck === truck && !other.feet)

const moveSome: Happening = async (yard) => {
  const { random, trucks, strangers } = yard
  const free = [...trucks, ...strangers, ...strangers].filter((truck) => isFree(yard, truck))
  if (free.length > 0) somebodyDrives(yard, random.oneOf(free), 4 + random.below(10))
  await yard.time.passes(MINUTE)
}

const swap: Happening = async (yard, trucker) => {
  const { random, trucks, truckers } = yard
  const free = trucks.filter(
    (truck) => isFree(yard, truck) && !truckers.some((other) => other.truck === truck),
  )
  if (free.length === 0) return
  await takes(yard, trucker, random.oneOf(free), random.oneOf(Object.keys(ROADS)))
}

/**
 * The workshop moves a device to another truck. It doesn't if the carrier lets phones link only to the device of their truck, as its list
 * must be right then. Nor does it before the driver of the first truck has driven that: his phone couldn't notice the change.
 */
const moveDevice: Happening = ({ carrier, random, story, trucks, truckers }) => {
  const { settings, assets } = carrier.holdings
  const isStrict = settings.PendingEngineConnection === 4 && assets.some(({ FI }) => FI)
  const isKnown = (truck: YardTruck) =>
    truckers.every((one) => one.truck !== truck || one.drives.some((drive) => drive.truck === truck))
  const standing = trucks.filter((truck) => !truck.truck.saved().isDriving)
  const from = standing.filter((truck) => truck.device?.state.isPlugged && isKnown(truck))
  const to = standing.filter(({ device }) => !device?.state.isPlugged)
  if (isStrict || from.length === 0 || to.length === 0) return
  movesDevice(story, random.oneOf(from), random.oneOf(to))
}

/** Some engines tell nonsense for a moment. */
const misreads: Happening = async ({ random, story, time, trucks }) => {
  const { AN, device } = random.oneOf(trucks.filter((truck) => truck.device?.state.isPlugged))
  story.push(`${timeText(Date.now())} the device of ${AN} misreads its odometer`)
  device!.setUp.slipsToKm = 1 + random.below(900)
  await time.passes(SECOND)
  device!.setUp.slipsToKm = undefined
}

const HAPPENINGS: Happening[] = [
  misreads,
  moveDevice,
  getsOut,
  walksToPumps,
  walksToPumps,
  moveSome,
  moveSome,
  moveSome,
  swap,
  ({ random, time }) => time.passes((2 + random.below(8)) * MINUTE),
]

async function evening(yard: Yard): Promise<void> {
  const { random, time, truckers } = yard
  for (const name of ['Dale', 'Renee']) await arrives(yard, name)
  for (let round = 0; round < 5; round++) {
    for (const trucker of truckers) {
      void trucker.hands.setCurrentDuty(ON_DUTY)
      for (let left = 1 + random.below(4); left > 0; left--) await random.oneOf(HAPPENINGS)(yard, trucker)
    }
    const rider = random.oneOf(truckers)
    await getsIn(yard, rider)
    if (rider.truck.ID) await drive(yard, [rider], 3 + random.below(6))
    await time.passes(random.below(3) * MINUTE)
  }
  await time.passes(20 * MINUTE)
}

test.each(seeds('1-2'))(
  'whoever drives what beside him, his log and his truck have what is theirs (%i)',
  async (seed) => {
    onTestFinished(() => {
      vi.unstubAllGlobals()
    })
    vi.spyOn(console, 'debug').mockReturnValue()
    const { name, settings, listsDevices } = CARRIERS[seed % CARRIERS.length]
    const yard = openYard(seed, { from: '2026-06-10T22:30:20', settings })
    const { carrier, random, story } = yard
    story.push(`The carrier ${name}`)
    // A phone finds a PT30 by the carrier's list only.
    const make = random.oneOf<Make>(['IOSiX', 'IOSiX', 'OBD-II', 'J1939', listsDevices ? 'PT30' : 'IOSiX'])
    story.push(`All devices are ${make}`)
    if (make !== 'IOSiX') fitAll(yard, make)
    if (!listsDevices) for (const asset of carrier.holdings.assets) asset.FI = ''
    if (random.chance(30)) carrier.driver('Dale').truck = 0
    if (random.chance(50)) {
      story.push('It rolls out 325')
      carrier.holdings.switches.UPDATE_FW2 = '325'
      carrier.holdings.settings.UseBLEFWUpdate = 1
    }
    for (const { AN, device } of yard.trucks) {
      if (!device || !random.chance(30)) continue
      story.push(`The device of ${AN} sees no satellites`)
      device.setUp.seesSatellites = false
    }
    strangersPark(yard)
    await evening(yard)
    const faults = faultsOf(yard)
    if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
  },
)
