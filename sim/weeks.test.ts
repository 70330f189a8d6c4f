import { expect, test } from 'vitest'
import { HOUR, MINUTE } from '../src/core/text/units.ts'
import { dayDelta } from '../src/core/time/clock.ts'
import { DRIVING, ON_DUTY } from '../src/records/log/elogRow.ts'
import { faultsOf as faultsOfLog } from './weeks/audit.ts'
import { beginWeek, newWorld, seeds } from './weeks/beginning.ts'
import { choose, goOn } from './weeks/happenings.ts'
import { faultsOfFile } from './weeks/officersFile.ts'
import { faultsOfEntries } from './weeks/papers/atCarrier.ts'
import { doPaperwork } from './weeks/paperwork.ts'
import { catchUp, signIn, takeOtherPhone } from './weeks/phoneInCab.ts'
import type { Week } from './weeks/week.ts'

const DAYS = 7

async function changePhones(week: Week): Promise<void> {
  if (week.duty === DRIVING) choose(week, ON_DUTY)
  await week.time.passes(2 * MINUTE)
  await catchUp(week)
  await takeOtherPhone(week)
}

const faultsOf = async (week: Week) => [
  ...(await faultsOfLog(week)),
  ...faultsOfEntries(week.entries, week.carrier.holdings, week.driver.id),
  ...week.handsets.flatMap(({ glanceFaults }) => glanceFaults),
]

test.each(seeds('1-6'))(
  'whatever happens in a week, phone and server hold what the driver did (%i)',
  async (seed) => {
    const week = await beginWeek(newWorld(seed))
    await signIn(week)

    const end = dayDelta(Date.now(), DAYS)
    while (Date.now() < end) {
      const morning = dayDelta(Date.now(), 1) + 3 * HOUR
      while (Date.now() < morning) await goOn(week)
      await catchUp(week)
      expect(await faultsOf(week)).toEqual([])

      await doPaperwork(week)
      await catchUp(week)
      if (week.random.chance(25)) await changePhones(week)
    }
    await catchUp(week)
    expect(await faultsOf(week)).toEqual([])
    expect(await faultsOfFile(week)).toEqual([])
  },
  10 * MINUTE,
)
