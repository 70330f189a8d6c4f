import { nextTask } from '../../core/time/timers.ts'

/** In ms. The next piece of work may take as long again, and nobody notices 50 ms. */
const LONGEST_PIECE = 8

/** Does the work for one after the other. Taps and frames that are due come in between. */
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
