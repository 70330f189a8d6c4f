/*
 * Checks when the queue writes positions to its store, and that a failing store neither loses them
 * nor holds them up. Time is stepped by hand: three seconds are enough for the two-second timer to
 * run out. What a killed app leaves behind is seen by laying a second queue over the same store,
 * since it knows only what was written.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { trackerInMemory } from '../../../sim/phone/senses.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { queueInHand } from './queueInHand.ts'

const SECOND = 1000

let time: SteppedTime

beforeEach(() => {
  time = steppedTime('2026-05-04T08:00')
})

/** The positions that the next run finds after the app was killed. */
async function leftIn(store: ReturnType<typeof trackerInMemory>) {
  // The new queue numbers the positions itself, so the tests compare bodies and not ids.
  const queue = queueInHand(store)
  return Promise.all((await queue.ids()).map(queue.get))
}

test('a position that is taken at once is never written; one that waits outlives the run, in its order', async () => {
  const store = trackerInMemory()
  const write = vi.spyOn(store, 'add')
  const queue = queueInHand(store)
  // Removing the only position empties the queue, which also stops the timer that `add` had set.
  await queue.remove(await queue.add({ at: 1 }))
  await time.passes(3 * SECOND)
  expect(write).not.toHaveBeenCalled()

  for (const at of [2, 3, 4]) {
    await queue.add({ at })
    await time.passes(3 * SECOND)
  }
  expect(await leftIn(store)).toEqual([{ at: 2 }, { at: 3 }, { at: 4 }])
  // The body left memory when it was stored, so this `get` reads it back from the store.
  const [oldest] = await queue.ids()
  expect(await queue.get(oldest)).toEqual({ at: 2 })
  await queue.remove(oldest)
  expect(await leftIn(store)).toEqual([{ at: 3 }, { at: 4 }])
})

test('an app that goes out of sight writes at once, and one that is taken while it is written goes again', async () => {
  const store = trackerInMemory()
  const queue = queueInHand(store)
  const ids = [await queue.add({ at: 1 }), await queue.add({ at: 2 })]
  // Not awaited, so that `remove` comes while the writing is under way. If the position's write
  // has begun, `remove` waits for it and then deletes what was stored.
  const writing = queue.storeWaiting()
  await queue.remove(ids[0])
  await writing
  expect(await leftIn(store)).toEqual([{ at: 2 }])
})

test('what a full phone refuses can still be posted, and is written in its order when there is room', async () => {
  const faults = vi.fn()
  // The stub never runs what it is given. The number of its calls shows how many faults were
  // reported.
  vi.stubGlobal('queueMicrotask', faults)
  const store = trackerInMemory()
  const write = vi.spyOn(store, 'add').mockRejectedValueOnce(new Error('full'))
  const queue = queueInHand(store)
  const [id] = [await queue.add({ at: 1 }), await queue.add({ at: 2 })]
  await time.passes(3 * SECOND)
  expect([await queue.get(id), await leftIn(store)]).toEqual([{ at: 1 }, []])
  // Thousands may wait: a single try shows that the phone is still full.
  expect([write.mock.calls.length, faults.mock.calls.length]).toEqual([1, 1])

  // The failed round had cleared its timer, so this `add` sets a new one, and that round writes
  // all three.
  await queue.add({ at: 3 })
  await time.passes(3 * SECOND)
  expect(await leftIn(store)).toEqual([{ at: 1 }, { at: 2 }, { at: 3 }])
  vi.unstubAllGlobals()
})

test('a store that fails keeps no position from the server, nor what it holds for longer than it fails', async () => {
  const faults = vi.fn()
  vi.stubGlobal('queueMicrotask', faults)
  const store = trackerInMemory()
  await store.add({ at: 1 })
  const reading = vi.spyOn(store, 'ids').mockRejectedValue(new Error('broken'))
  const queue = queueInHand(store)
  // `add` reports that the older positions can't be read, and takes the new one nevertheless.
  const id = await queue.add({ at: 2 })
  expect([await queue.get(id), faults.mock.calls.length]).toEqual([{ at: 2 }, 1])

  reading.mockRestore()
  const held = () => queue.ids().then((ids) => Promise.all(ids.map(queue.get)))
  // The older position is fetched only now, and so comes after the newer one: the order is left
  // open.
  expect(await held()).toEqual(expect.arrayContaining([{ at: 1 }, { at: 2 }]))
  vi.spyOn(store, 'remove').mockRejectedValue(new Error('full'))
  // Each position leaves the queue's memory before the store is asked to delete it, so a refusal
  // doesn't bring it back in this run.
  for (const one of await queue.ids()) await queue.remove(one)
  expect(await held()).toEqual([])
  vi.unstubAllGlobals()
})
