/*
 * Plays days generated from seeds, each alone and in a team, and fails with the wish, the steps,
 * the story and the faults if the judge finds any.
 */
import { expect, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { ordinaryDay } from './ordinaryDay.ts'
import { shrink } from './shrink.ts'
import { tell } from './steps.ts'

const DAYS = seeds('1-2').flatMap((seed) => [false, true].map((isTeam) => ({ seed, isTeam })))

test.each(DAYS)(
  'what he did on an ordinary day stands in his log, or he was asked, or it is listed (seed $seed, in a team: $isTeam)',
  async ({ seed, isTeam }) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    let { wish, steps } = ordinaryDay(seed, isTeam)
    let { story, faults } = await tell(wish, steps)
    if (faults.length > 0 && process.env.SHRINK) {
      // Only the first fault is kept alive, so others may vanish from the report. The shorter day
      // is told again below.
      steps = await shrink(wish, steps, faults[0])
      ;({ story, faults } = await tell(wish, steps))
    }
    if (faults.length > 0)
      expect.fail(['', JSON.stringify(wish), steps.join('; '), ...story, '', ...faults].join('\n'))
  },
  30 * MINUTE,
)
