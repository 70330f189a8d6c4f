/*
 * Plays random working days in a simulated yard and checks that what is told of a truck stands
 * under that truck. Two drivers arrive, then rounds of random happenings alternate with drives,
 * and all of them change the one shared yard. The faults are sought only after the last round and
 * a further hour.
 */
import { expect, test, vi } from 'vitest'
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { seeds } from '../weeks/beginning.ts'
import { faultsOf } from './judge.ts'
import { arrives, changesNetwork, enters, isKilled, isRejected, ROADS, signsOut, takes } from './trucker.ts'
import { drive, note, openYard, type Trucker, type Yard } from './yard.ts'

type Happening = (yard: Yard, trucker: Trucker) => void | Promise<void>

const swap: Happening = async (yard, trucker) => {
  const { random, trucks, truckers } = yard
  // Getting out leaves a driver's `truck` as it is, so a truck counts as taken even while he is on
  // foot. His own is never among the free ones.
  const free = trucks.filter((truck) => !truckers.some((other) => other.truck === truck))
  const roads = Object.keys(ROADS).filter((road) => road !== 'the office' || !trucker.isOffline)
  await takes(yard, trucker, random.oneOf(free), random.oneOf(roads))
}

/** The device of any truck dies. If it was dead, it works again. */
const breakDevice: Happening = (yard, trucker) => {
  const truck = yard.random.oneOf(yard.trucks.filter(({ device }) => device))
  const device = truck.device!
  const { isPlugged } = device.state
  // Written before the switch, so the note tells the coming state: a plugged device is about to be
  // dead.
  note(yard, trucker, `sees the device of ${truck.AN} ${isPlugged ? 'dead' : 'alive'}`)
  // Stays false when the device works again, as its records have a gap by then.
  truck.isHeard = false
  if (isPlugged) device.unplug()
  else device.plugIn()
}

/**
 * Repeated entries make a happening likelier: `swap` fills 5 of the 13 places.
 */
const HAPPENINGS: Happening[] = [
  ...Array<Happening>(5).fill(swap),
  (yard, trucker) => changesNetwork(yard, trucker),
  (yard, trucker) => changesNetwork(yard, trucker),
  (yard, trucker) => {
    const trailer = yard.random.oneOf(['Trailer 5302', 'Trailer 5311', 'Trailer 4807'])
    return enters(yard, trucker, { trailer, document: `BOL ${yard.random.below(100_000)}` })
  },
  isKilled,
  isKilled,
  breakDevice,
  (yard, trucker) => (trucker.isOffline ? undefined : signsOut(yard, trucker)),
  (yard, trucker) => (trucker.isOffline ? undefined : isRejected(yard, trucker)),
]

async function workingDay(yard: Yard): Promise<void> {
  const { random, time } = yard
  for (const name of ['Dale', 'Renee']) await arrives(yard, name)
  for (let round = 0; round < 6; round++) {
    for (const trucker of yard.truckers) {
      for (let left = 1 + random.below(3); left > 0; left--) {
        await random.oneOf(HAPPENINGS)(yard, trucker)
        await time.passes(random.below(MINUTE))
      }
    }
    for (const { hands } of yard.truckers) void hands.setCurrentDuty(ON_DUTY)
    await time.passes(MINUTE)
    // `drive` returns only when all who set out are back, so no happening meets them on the road.
    await drive(yard, random.chance(50) ? yard.truckers : [random.oneOf(yard.truckers)], 3 + random.below(4))
    for (const { hands } of yard.truckers) void hands.setCurrentDuty(ON_DUTY)
    await time.passes(MINUTE)
  }
  for (const trucker of yard.truckers) changesNetwork(yard, trucker, false)
  await time.passes(HOUR)
}

test.each(seeds('1-2'))(
  'whoever takes which truck, all that is told of it stands under it (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    const yard = openYard(seed)
    await workingDay(yard)
    const faults = faultsOf(yard)
    // The story comes before the faults, so that a failure shows the steps that led to it.
    if (faults.length > 0) expect.fail(['', ...yard.story, '', ...faults].join('\n'))
  },
)
