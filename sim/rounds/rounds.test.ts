import { expect, test } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { seeds } from '../weeks/beginning.ts'
import { hubOf, worksDay } from './day.ts'
import { faultsOf } from './judge.ts'
import { beginWeek, rests } from './week.ts'

const DAYS = 5

test.each(seeds('18-20'))(
  'whatever he taps, and the office plans, each visit stands once, at its stop (%i)',
  async (seed) => {
    const week = await beginWeek(seed)
    const hub = hubOf(week)
    for (let day = 0; day < DAYS; day++) {
      await worksDay(week, hub)
      await rests(week)
      expect(faultsOf(week, todayMidnight())).toEqual([])
    }
  },
  10 * MINUTE,
)
