/*
 * Tells one history on two tablets and compares the odometers of today's rows, as the carrier
 * holds them, with exact numbers.
 */
import { expect, test, vi } from 'vitest'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { tell } from '../steps.ts'

test('without an engine, his second tablet counts on from where his log left the truck two days ago', async () => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const worked = 'takes A; 6:00; on duty; drives 20 minutes; all is sent; no network; 12:00; off duty'
  const { truckers, carrier } = await tell(
    `${worked}; 7:00 the day after; takes B; 7:05 the day after; on duty; drives 20 minutes; all is sent`,
  )
  // A row that starts right at midnight still counts as today's.
  const today = carrier.holdings.logs[truckers[0].driver.id].filter(
    ({ STARTTIME }) => STARTTIME >= todayMidnight(),
  )
  // The comparison below goes by position, so the rows need their order in time.
  const odometers = today
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
    .map(({ ODOMETER }) => ODOMETER)
  expect(odometers).toEqual([256_385, 256_385, 256_385, 256_388])
})
