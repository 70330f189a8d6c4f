/*
 * Measures on a fake clock how long the end of the app waits for its holders, and what it reports.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { holdsInMemory, storeAllHeld } from './heldInMemory.ts'
import { HOUR, MINUTE, SECOND } from './text/units.ts'
import { wait } from './time/timers.ts'

vi.useFakeTimers()
afterAll(() => void vi.useRealTimers())

let other: () => Promise<unknown>
// Looks `other` up at each call, so every case can swap in its own holder.
holdsInMemory(() => other())
// Sets the shortest wait: a holder that fails at once still leaves these 5 seconds.
holdsInMemory(() => wait(5 * SECOND))

test.each([
  { when: 'is slow', store: () => wait(40 * SECOND), isStored: true, ms: 40 * SECOND },
  { when: 'gives up', store: async () => false, isStored: false, ms: 5 * SECOND },
  { when: 'breaks', store: () => Promise.reject(new Error('broken')), isStored: false, ms: 5 * SECOND },
  { when: 'hangs', store: () => wait(HOUR), isStored: false, ms: MINUTE },
])('the end waits for every holder, when one of them $when', async ({ store, isStored, ms }) => {
  other = store
  const began = Date.now()
  // The time is taken when the promise settles, so advancing a whole hour afterwards doesn't
  // distort it.
  const ended = storeAllHeld().then((isStored) => ({ isStored, ms: Date.now() - began }))
  await vi.advanceTimersByTimeAsync(HOUR)
  expect(await ended).toEqual({ isStored, ms })
})
