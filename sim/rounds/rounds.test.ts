/*
 * Drives a seeded week day by day and, after each rest, expects the judge to find no faults. One
 * random source serves the town, the week and the stops drawn for a day, so a seed repeats its run
 * only while the order of draws stays the same.
 */
import { expect, test } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { worksDay } from './day.ts'
import { faultsOf } from './judge.ts'
import { stopsOn, townOf } from './office.ts'
import { beginWeek, EDITIONS, rests, tell } from './week.ts'

const DAYS = 2

// To search for faults: `WEEKS=1-60 npx vitest run sim/rounds/rounds.test`.
test.each(seeds('1-3'))(
  'whatever happens on the way, each visit stands once at the carrier, on its stop (%i)',
  async (seed) => {
    const random = randomFrom(seed)
    const edition = EDITIONS[seed % EDITIONS.length]
    const town = townOf(edition, random)
    const week = await beginWeek(edition, random, town, (today) => stopsOn(today, { edition, random, town }))
    for (let day = 0; day < DAYS; day++) {
      await worksDay(week)
      await rests(week)
      const faults = faultsOf(week, todayMidnight())
      // Told before the expectation, because a failing one ends the test at that day.
      for (const fault of faults) tell(week, `### ${fault}`)
      expect(faults).toEqual([])
    }
  },
  10 * MINUTE,
)
