// Two drivers in one truck, each with a phone. Only one phone can hold the link to the truck's device.
import { expect, onTestFinished, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { seeds } from '../weeks/beginning.ts'
import { faultsOf } from './judge.ts'
import { arrives, isKilled, leavesPhoneOff, ROADS, takes } from './trucker.ts'
import { drive, milesOf, openYard, type Trucker, type Yard } from './yard.ts'

/** Those who have ridden along: the app asks them who drives when they go to work. */
const riders = new WeakSet<Trucker>()

/** The others lie down before he takes the wheel. Who has driven until then may forget to say so, and stays On Duty. */
async function drives(yard: Yard, driver: Trucker, minutes: number): Promise<void> {
  const { random, time, truckers } = yard
  for (const one of truckers) {
    one.means = one === driver ? 'become the driver' : undefined
    if (one === driver) continue
    const isForgetful = random.chance(30) && riders.has(driver) && one.drives.length > 0
    if (!isForgetful) void one.hands.setCurrentDuty(SLEEPER)
    riders.add(one)
  }
  await time.passes(MINUTE)
  void driver.hands.setCurrentDuty(ON_DUTY)
  await time.passes((1 + random.below(4)) * MINUTE)
  await drive(yard, [driver], minutes)
}

async function day(yard: Yard): Promise<void> {
  const { carrier, random, time, trucks, truckers } = yard
  const [dale, renee] = ['Dale', 'Renee'].map((name) => carrier.driver(name))
  // The office has named them a team.
  Object.assign(dale, { coDriver: renee.id })
  Object.assign(renee, { coDriver: dale.id })
  carrier.holdings.tellsWhoDrives = true
  const inTheMorning = trucks.map(milesOf)
  for (const name of random.chance(50) ? ['Dale', 'Renee'] : ['Renee', 'Dale']) {
    const trucker = await arrives(yard, name)
    const truck = truckers[0] === trucker ? random.oneOf(trucks.slice(0, 2)) : truckers[0].truck
    // The truck of yesterday is his since midnight. His colleague may have driven it before he signs in.
    if (trucker.truck === truck) trucker.odometer = inTheMorning[trucks.indexOf(truck)]
    else await takes(yard, trucker, truck, random.oneOf(Object.keys(ROADS)))
    if (random.chance(30)) await drives(yard, trucker, 4 + random.below(20))
    await time.passes(random.below(20) * MINUTE)
  }
  for (let left = 2 + random.below(4); left > 0; left--) {
    await drives(yard, random.oneOf(truckers), 4 + random.below(50))
    await time.passes((1 + random.below(random.oneOf([5, 60]))) * MINUTE)
    const any = random.oneOf(truckers)
    if (random.chance(15)) await isKilled(yard, any)
    if (random.chance(15)) await leavesPhoneOff(yard, any, (1 + random.below(60)) * MINUTE)
  }
  await time.passes(random.chance(30) ? dayDelta(todayMidnight(), 1) + 5 * MINUTE - Date.now() : 20 * MINUTE)
}

test.each(seeds('1-2'))(
  'whoever of a team drives, each mile stands once, with its driver (%i)',
  async (seed) => {
    onTestFinished(() => {
      vi.unstubAllGlobals()
    })
    vi.spyOn(console, 'debug').mockReturnValue()
    const yard = openYard(seed, { from: '2026-06-10T06:30:20' })
    await day(yard)
    const faults = faultsOf(yard)
    if (faults.length > 0) expect.fail(['', ...yard.story, '', ...faults].join('\n'))
  },
)
