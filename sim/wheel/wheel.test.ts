import { expect, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { dayOf } from './deeds.ts'
import { shrink } from './shrink.ts'
import { tell } from './steps.ts'

/** `SHRINK=1 WEEKS=7 npx vitest run sim/wheel/wheel` leaves out what the first fault of a day doesn't need. */
test.each(seeds('1-3'))(
  'whoever is at the wheel, and whatever he taps while it rolls, his log tells what he did (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    let { wish, steps } = dayOf(seed)
    let { story, faults } = await tell(wish, steps)
    if (faults.length > 0 && process.env.SHRINK) {
      steps = await shrink(wish, steps, faults[0])
      ;({ story, faults } = await tell(wish, steps))
    }
    if (faults.length > 0)
      expect.fail(['', JSON.stringify(wish), steps.join('; '), ...story, '', ...faults].join('\n'))
  },
  30 * MINUTE,
)
