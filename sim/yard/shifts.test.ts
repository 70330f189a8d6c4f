import { expect, onTestFinished, test, vi } from 'vitest'
import { seeds } from '../weeks/beginning.ts'
import { faultsOfShifts, rowsToRead, shifts } from './shifts.ts'

test.each(seeds('3'))(
  'whichever trucks a driver takes, and whoever drives them by night, each keeps its own miles (%i)',
  async (seed) => {
    onTestFinished(() => {
      vi.unstubAllGlobals()
    })
    vi.spyOn(console, 'debug').mockReturnValue()
    const world = await shifts(seed)
    const faults = await faultsOfShifts(world)
    if (faults.length > 0)
      expect.fail(['', ...world.yard.story, ...rowsToRead(world), '', ...faults].join('\n'))
  },
)
