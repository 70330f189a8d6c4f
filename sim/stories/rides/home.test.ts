/*
 * Draws two days and a night from each seed, and fails with the story of the ride if the phone's
 * journey changed anything that was told of the truck.
 */
import { expect, test, vi } from 'vitest'
import { MINUTE } from '../../../src/core/text/units.ts'
import { seeds } from '../../weeks/beginning.ts'
import { dayAndNight } from './day.ts'
import { changedByRides } from './ride.ts'

test.each(seeds('1'))(
  'wherever his phone rides in another car, log, odometers, exemptions and hours are those of the truck (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    const { wish, steps } = dayAndNight(seed)
    const changes = await changedByRides(wish, steps)
    if (changes.length > 0) expect.fail(changes.join('\n'))
  },
  30 * MINUTE,
)
