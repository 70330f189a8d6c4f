/*
 * Plays seeded weeks of one trucker with two phones and expects every audit to come back empty.
 * Each round lets things happen until early morning, catches up and compares, and only then come
 * paperwork and perhaps a change of phones. What those two spoil therefore shows in the next
 * round's check, or in the last one after the loop.
 */
import { expect, onTestFailed, test } from 'vitest'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta } from '../src/core/time/clock.ts'
import { newFleet, type Phone, type Trucker } from './fleet/fleet.ts'
import { comesToRest, switchesOff, takes } from './fleet/phones.ts'
import { randomFrom } from './random.ts'
import { faultsOf as faultsOfLog } from './weeks/audit.ts'
import { BEGINNINGS, seeds } from './weeks/beginning.ts'
import { goOn } from './weeks/happenings.ts'
import { faultsOfFile } from './weeks/officersFile.ts'
import { faultsOfEntries } from './weeks/papers/atCarrier.ts'
import { doPaperwork } from './weeks/paperwork.ts'
import { catchUp } from './weeks/phoneInCab.ts'

const DAYS = 7

/** What two phones at once make of a log has its own test, in `fleet/`. */
async function changePhones(week: Trucker, phones: Phone[]): Promise<void> {
  // Rest and catching up come first, while `week.phone` is still the old one. The search needs a
  // second phone in `phones`: with two, the driver swaps back and forth.
  await comesToRest(week)
  await catchUp(week)
  const last = week.phone!
  switchesOff(last)
  week.phone = undefined
  await takes(week, phones.find((phone) => phone !== last)!)
}

const faultsOf = async (week: Trucker) => [
  ...(await faultsOfLog(week)),
  ...faultsOfEntries(week.entries, week.carrier.holdings, week.driver.id),
  ...week.handsets.flatMap(({ glanceFaults }) => glanceFaults),
]

test.each(seeds('1-6'))(
  'whatever happens in a week, phone and server hold what the driver did (%i)',
  async (seed) => {
    const { truckers, phones, story } = newFleet(['first', 'second'], ['Dale'], BEGINNINGS[seed % 2])
    onTestFailed(() => console.log(story.join('\n')))
    const [week] = truckers
    week.random = randomFrom(seed)
    await takes(week, phones[0])

    // Checked only between rounds, so the last round runs past `end`, to three hours after that
    // midnight.
    const end = dayDelta(Date.now(), DAYS)
    while (Date.now() < end) {
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) await goOn(week)
      await catchUp(week)
      expect(await faultsOf(week)).toEqual([])

      await doPaperwork(week)
      await catchUp(week)
      if (week.random.chance(25)) await changePhones(week, phones)
    }
    await catchUp(week)
    expect(await faultsOf(week)).toEqual([])
    expect(await faultsOfFile(week)).toEqual([])
  },
  10 * MINUTE,
)
