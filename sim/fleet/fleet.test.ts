import { expect, test, vi } from 'vitest'
import { seeds } from '../weeks/beginning.ts'
import { runFleet } from './run.ts'
import { shrink } from './shrink.ts'

/** `WEEKS=7 LEAVE_OUT=3,5 npx vitest run sim/fleet/fleet` is seed 7 without two of its happenings. */
const leftOut = (process.env.LEAVE_OUT ?? '').split(',').filter(Boolean).map(Number)

test.each(seeds('1-4'))(
  'whoever takes which phone, the log tells what each driver did (%i)',
  async (seed) => {
    vi.spyOn(console, 'debug').mockReturnValue()
    let { story, faults } = await runFleet(seed, leftOut)
    if (faults.length > 0 && process.env.SHRINK) {
      // `SHRINK="work became rest"` looks for the shortest week with a fault of this kind. With any other value, for one with the first
      // fault.
      const { kind } = faults.find((fault) => fault.kind === process.env.SHRINK) ?? faults[0]
      const least = await shrink(seed, kind, leftOut)
      ;({ story, faults } = await runFleet(seed, least))
      story.unshift(`WEEKS=${seed} LEAVE_OUT=${least}`)
    }
    const told = faults.map(({ kind, text }) => `${kind}: ${text}`)
    if (told.length > 0) expect.fail(['', ...story, '', ...told].join('\n'))
  },
)
