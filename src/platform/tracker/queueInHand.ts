import { once } from '../once.ts'
import type { PositionQueue } from './posting.ts'

/**
 * The store is asked once what waits in it, and hands over only what can't be posted at once. What was taken at once
 * leaves it with the next position: on the road that halves the writing, and a run that is killed posts it again at most.
 */
export function queueInHand(store: PositionQueue): PositionQueue {
  const waiting = once(async () => new Set(await store.ids()))
  let newest: { id: number; body: object } | undefined
  let taken: number[] = []

  return {
    async add(body) {
      const ids = await waiting()
      const gone = taken
      const id = await store.add(body, gone)
      taken = taken.filter((one) => !gone.includes(one))
      ids.add(id)
      newest = { id, body }
      return id
    },
    ids: async () => [...(await waiting())],
    get: async (id) => (id === newest?.id ? newest.body : store.get(id)),
    async remove(id) {
      if (id === newest?.id) taken = [...taken, id]
      else await store.remove(id)
      ;(await waiting()).delete(id)
    },
    count: async () => (await waiting()).size,
  }
}
