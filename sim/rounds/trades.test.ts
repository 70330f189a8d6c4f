/*
 * Plays four days of every trade for each seed and expects no faults. Only `Date` is faked, so
 * timers stay real.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { randomFrom } from '../random.ts'
import { seeds } from '../weeks/beginning.ts'
import { TRADES, type TradeName } from './trades.ts'
import { faultsOfTrade } from './tradesLived.ts'

const DAYS = 4

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.spyOn(console, 'debug').mockReturnValue()
})

// To search for faults: `WEEKS=1-50 npx vitest run sim/rounds/trades`.
test.each(Object.keys(TRADES) as TradeName[])('each visit stands on its own line: %s', (trade) => {
  const faults = seeds('1-2').flatMap((seed) =>
    faultsOfTrade(trade, randomFrom(seed), DAYS).map((fault) => ({ seed, ...fault })),
  )
  // Several faults on one day count once: the key joins seed and day.
  const days = new Set(faults.map(({ seed, routeDay }) => `${seed} ${routeDay}`))
  expect(faults, `${days.size} wrong days`).toEqual([])
})
