import { expect, test } from 'vitest'
import { MINUTE } from '../../../src/core/text/units.ts'
import { seeds } from '../../weeks/beginning.ts'
import { faultsOf, paperDays } from './paperDays.ts'

test.each(seeds('1-2'))(
  'each record has the place, the odometer and the photos of the moment in which it was made (%i)',
  async (seed) => expect(faultsOf(await paperDays(seed, 2))).toEqual([]),
  10 * MINUTE,
)
