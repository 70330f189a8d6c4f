import { once } from '../once.ts'
import type { PositionQueue } from './posting.ts'

/** The store is asked once what waits in it, and hands over only what can't be posted at once. */
export function queueInHand(store: PositionQueue): PositionQueue {
  const waiting = once(async () => new Set(await store.ids()))
  let newest: { id: number; body: object } | undefined

  return {
    async add(body) {
      const ids = await waiting()
      const id = await store.add(body)
      ids.add(id)
      newest = { id, body }
      return id
    },
    ids: async () => [...(await waiting())],
    get: async (id) => (id === newest?.id ? newest.body : store.get(id)),
    async remove(id) {
      await store.remove(id)
      ;(await waiting()).delete(id)
    },
    count: async () => (await waiting()).size,
  }
}
