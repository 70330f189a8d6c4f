import { nextTask } from '../../core/time/timers.ts'

/** In ms. What comes next may take as long again, and nobody notices 50 ms. */
const LONGEST_PIECE = 8

/** Does it for one after the other, and lets taps and a frame that is due come between them. */
export async function inPieces<T>(all: Iterable<T>, work: (one: T) => void): Promise<void> {
  let begun = performance.now()
  for (const one of all) {
    if (performance.now() - begun > LONGEST_PIECE) {
      await nextTask()
      begun = performance.now()
    }
    work(one)
  }
}
