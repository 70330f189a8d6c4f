/*
 * Registers a test for each pair of seed and edition, so two seeds and three names make six. In
 * each, the judge is called whenever the working day offers a look, and a single fault fails the
 * test.
 */
import { expect, test } from 'vitest'
import { MINUTE } from '../../../src/core/text/units.ts'
import { seeds } from '../../weeks/beginning.ts'
import type { EditionName } from './editions.ts'
import { faultsOf } from './judge.ts'
import { beginsWork, works } from './workday.ts'

/** Each of these editions lives a day, or with `WEEKS=1-20` as many. */
export function live(...names: EditionName[]): void {
  test.each(seeds('1').flatMap((seed) => names.map((name) => ({ name, seed }))))(
    'a lawful day is clean for whoever reads it: $name, $seed',
    async ({ name, seed }) => {
      const day = await beginsWork(name, seed)
      await works(day, async () => expect(await faultsOf(day)).toEqual([]))
    },
    10 * MINUTE,
  )
}
