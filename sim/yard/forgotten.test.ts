// Days on which the driver takes another truck now and then, and forgets to name it.
import { expect, onTestFinished, test, vi } from 'vitest'
import { KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { ON_DUTY } from '../../src/records/log/elogRow.ts'
import { WITH_ENGINE_DEVICES } from '../carrier/company.ts'
import { seeds } from '../weeks/beginning.ts'
import { faultsOf } from './judge.ts'
import { fitAll, somebodyDrives } from './others.ts'
import { arrives, drivesUnnamed, isKilled, leavesPhoneOff, ROADS, takes } from './trucker.ts'
import { drive, milesOf, openYard, type Yard } from './yard.ts'

/** What the carrier's list lacks. */
const LACKS = [['FI'], ['VIN', 'OVIN'], ['FI', 'VIN', 'OVIN'], []]

/** In miles. A truck may do so many within a day. Where no list tells trucks apart, nobody could say which of two such trucks it is. */
const CLOSE = [600, 1000, 1400]
const FAR = [5000, 60_000, 150_000]

function openFleet(seed: number): Yard {
  const yard = openYard(seed, { from: '2026-06-10T06:30:20' })
  const { carrier, random, story, trucks } = yard
  const { assets } = carrier.holdings
  const [own, ...others] = trucks
  const lacks = random.oneOf(LACKS)
  if (random.chance(50)) {
    others[1].exchangeDevice('98CDAC5E0207')
    others[1].isHeard = true
    assets.find(({ ID }) => ID === others[1].ID)!.FI = '98CDAC5E0207'
  }
  carrier.holdings.settings = random.oneOf([{ PendingEngineConnection: 4 }, { ...WITH_ENGINE_DEVICES }])
  if (random.chance(20)) fitAll(yard, 'J1939')
  for (const asset of assets) Object.assign(asset, Object.fromEntries(lacks.map((name) => [name, ''])))
  // One has run farther than his own truck, and one less far.
  for (const [place, { AN, truck }] of others.entries()) {
    const apart = random.oneOf(lacks.length === 3 ? FAR : [...CLOSE, ...FAR]) + random.below(100)
    Object.assign(truck.state, {
      odometerKm: own.truck.state.odometerKm + (place === 0 ? apart : -apart) * KM_CONV,
    })
    story.push(`${AN} has ${milesOf(others[place])} miles, ${own.AN} ${milesOf(own)}`)
  }
  story.push(`The carrier's list lacks ${lacks}; all devices are ${own.device!.make}`)
  return yard
}

async function day(yard: Yard): Promise<void> {
  const { random, time, trucks } = yard
  const dale = await arrives(yard, 'Dale')
  void dale.hands.setCurrentDuty(ON_DUTY)
  for (let left = 3 + random.below(4); left > 0; left--) {
    const others = trucks.filter((truck) => truck !== dale.truck)
    const minutes = 4 + random.below(25)
    if (random.chance(40)) await drivesUnnamed(yard, dale, random.oneOf(others), minutes)
    else if (random.chance(30))
      await takes(yard, dale, random.oneOf(others), random.oneOf(Object.keys(ROADS)))
    await time.passes((1 + random.below(8)) * MINUTE)
    await drive(yard, [dale], 4 + random.below(25))
    await time.passes((6 + random.below(random.oneOf([5, 60]))) * MINUTE)
    if (random.chance(10)) await isKilled(yard, dale)
    if (random.chance(10)) await leavesPhoneOff(yard, dale, (1 + random.below(60)) * MINUTE)
    const moved = random.oneOf(trucks.filter((truck) => truck !== dale.truck))
    if (random.chance(25)) somebodyDrives(yard, moved, 4 + random.below(10))
    while (moved.truck.saved().isDriving) await time.passes(MINUTE)
  }
  await time.passes(random.chance(30) ? dayDelta(todayMidnight(), 1) + 5 * MINUTE - Date.now() : 10 * MINUTE)
}

test.each(seeds('1-2'))(
  'whichever truck a driver forgets to name, each drive has its miles once (%i)',
  async (seed) => {
    onTestFinished(() => {
      vi.unstubAllGlobals()
    })
    vi.spyOn(console, 'debug').mockReturnValue()
    const yard = openFleet(seed)
    await day(yard)
    const faults = faultsOf(yard)
    if (faults.length > 0) expect.fail(['', ...yard.story, '', ...faults].join('\n'))
  },
)
