import { expect, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { dayOf } from './deeds.ts'
import { ordinaryDay } from './ordinaryDay.ts'
import { shrink } from './shrink.ts'
import { tell } from './steps.ts'

const DAYS = {
  'taps while it rolls': dayOf,
  'an ordinary day': (seed: number) => ordinaryDay(seed, false),
  'an ordinary day in a team': (seed: number) => ordinaryDay(seed, true),
}

const each = seeds('1').flatMap((seed) =>
  (Object.keys(DAYS) as (keyof typeof DAYS)[]).map((kind) => ({ seed, kind })),
)

/** `SHRINK=1 WEEKS=7 npx vitest run sim/wheel/wheel -t "in a team"` leaves out what the first fault of a day doesn't need. */
test.each(each)(
  'what he did at the wheel stands in his log, or he was asked, or it is listed: $kind ($seed)',
  async ({ seed, kind }) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    let { wish, steps } = DAYS[kind](seed)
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
