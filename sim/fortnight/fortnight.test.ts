import { expect, test, vi } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { type Fortnight, fortnightOf, tell } from './fortnight.ts'
import { shrink } from './shrink.ts'

const { DAYS = '1', SHRINK, TOLD } = process.env

/**
 * `WEEKS=1-200 DAYS=14 npx vitest run sim/fortnight`. With `SHRINK=1` the shortest history of the first fault is looked for; with another
 * text, that of the first fault in which it stands. It is printed as `histories.test.ts` tells it, and as `TOLD` takes it.
 */
test.each(seeds('140-142'))(
  'whatever the drivers do, every reader of their logs is told the truth (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    let fortnight: Fortnight = TOLD ? JSON.parse(TOLD) : fortnightOf(seed, Number(DAYS))
    let { story, faults } = await tell(fortnight)
    const wanted = SHRINK && (faults.find((fault) => fault.includes(SHRINK)) ?? faults[0])
    if (wanted) {
      fortnight = await shrink(fortnight, wanted)
      ;({ story, faults } = await tell(fortnight))
    }
    if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
  },
  600 * MINUTE,
)
