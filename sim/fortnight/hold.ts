import { expect, test, vi } from 'vitest'
import { type Fortnight, tell } from './fortnight.ts'

const COMES = 'drives to the yard; gets into Truck 118; signs in'

/** A test for each: what a driver, Dale, does from 6:05 on a Tuesday. Without a device, only his phones can tell it. In the comments, "he" is Dale. */
export function hold(histories: string[]): void {
  for (const history of histories) {
    test(history, () =>
      holds({ make: 'none', begins: '2026-06-09T06:00:20', lives: { Dale: `${COMES}; ${history}` } }),
    )
  }
}

/** A test for each: `so` tells what the log must have. */
export const holdAll = (histories: (Fortnight & { so: string })[]) => test.each(histories)('$so', holds)

/** Every reader of their logs is told the truth. */
export async function holds(fortnight: Fortnight): Promise<void> {
  vi.spyOn(console, 'debug').mockReturnValue()
  const { story, faults } = await tell(fortnight)
  if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
}
