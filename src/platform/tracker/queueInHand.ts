import { once } from '../once.ts'
import { report } from '../report.ts'
import { turns } from '../turns.ts'
import type { PositionQueue, QueueInHand } from './posting.ts'

/** In ms. On the road the server has most positions sooner. */
const IN_HAND = 2000

/** One that the store has taken is read from there: hours without a network bring thousands. */
type Position = { body?: object; storedAs?: Promise<number> }

/**
 * A position that the server takes at once is never written. The others go to the store when a post fails, after two seconds,
 * or when the app goes out of sight: a run that is killed loses no older one.
 */
export function queueInHand(store: PositionQueue): QueueInHand {
  const inTurn = turns()
  let latest = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function stopTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  const all = once(async () => {
    const ids = await store.ids()
    latest = ids.at(-1) ?? 0
    return new Map<number, Position>(ids.map((id) => [id, { storedAs: Promise.resolve(id) }]))
  })

  /** What a full phone refuses stays in hand with all that came after it, and is tried again with the next one. */
  const storeWaiting = () =>
    inTurn(async () => {
      stopTimer()
      for (const position of (await all()).values()) if (position.body && !(await keep(position))) return
    })

  async function keep(position: Position): Promise<boolean> {
    try {
      position.storedAs = store.add(position.body!)
      await position.storedAs
      delete position.body
      return true
    } catch (fault) {
      delete position.storedAs
      report(fault)
      return false
    }
  }

  return {
    storeWaiting,
    async add(body) {
      const waiting = await all()
      waiting.set(++latest, { body })
      timer ??= setTimeout(storeWaiting, IN_HAND)
      return latest
    },
    ids: async () => [...(await all()).keys()],
    async get(id) {
      const position = (await all()).get(id)
      return position?.body ?? (position?.storedAs && store.get(await position.storedAs))
    },
    async remove(id) {
      const waiting = await all()
      const { storedAs } = waiting.get(id) ?? {}
      waiting.delete(id)
      if (waiting.size === 0) stopTimer()
      const place = await storedAs?.catch(() => undefined)
      if (place !== undefined) await store.remove(place)
    },
    count: async () => (await all()).size,
  }
}
