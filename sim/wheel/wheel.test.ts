import { expect, onTestFailed, test } from 'vitest'
import { MINUTE } from '../../src/core/text/units.ts'
import { seeds } from '../weeks/beginning.ts'
import { openDay, worksADay } from './day.ts'

test.each(seeds('1-3'))(
  'whoever is at the wheel, and whatever he taps while it rolls, his log tells what he did (%i)',
  async (seed) => {
    const world = await openDay(seed)
    onTestFailed(() => console.log(world.story.join('\n')))
    await worksADay(world)
    expect(world.faults).toEqual([])
  },
  10 * MINUTE,
)
