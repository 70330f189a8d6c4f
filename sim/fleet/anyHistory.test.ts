/*
 * Tells the steps of each seed's history and settles them into faults; if there are any, it
 * shrinks the steps and fails with what is left.
 */
import { expect, test, vi } from 'vitest'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { seeds } from '../weeks/beginning.ts'
import { anyHistory, shortest } from './anyHistory.ts'
import type { Fault } from './fleet.ts'
import { settle } from './run.ts'
import { tell, Untellable } from './steps.ts'

/** To search for faults: `WEEKS=1-500 npx vitest run sim/fleet/any`. Each is told in its shortest form, for `histories.test.ts`. */
test.each(seeds('1-12'))('whoever says what on which tablet, the log tells it (%i)', async (seed) => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const steps = anyHistory(seed)
  const [first] = await faultsIn(steps)
  if (!first) return
  const isAlike = ({ kind }: Fault) => kind === first.kind
  // Fewer steps may bring out another fault, so only one of the first fault's kind counts.
  const least = await shortest(steps, async (less) => (await faultsIn(less)).some(isAlike))
  const told = (await faultsIn(least)).map(({ kind, text }) => `${kind}: ${text}`)
  expect.fail([`'${least.join('; ')}'`, ...told].join('\n'))
})

async function faultsIn(steps: string[]): Promise<Fault[]> {
  try {
    return await settle(await tell(steps.join('; ')), todayMidnight())
  } catch (error) {
    // Leaving out steps can make a history untellable. That counts as no fault, so it can't pass
    // for a shorter example.
    if (error instanceof Untellable) return []
    const { message, stack = '' } = error as Error
    // The kind ends before the first digit, so that other times or counts don't make another kind:
    // "Row 75 of 90" gives "Row ".
    return [{ kind: message.replace(/\d.*/s, ''), text: stack }]
  }
}
