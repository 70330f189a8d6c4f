import { once } from '../once.ts'
import { report } from '../report.ts'
import { turns } from '../turns.ts'
import type { PositionQueue, QueueInHand } from './posting.ts'

/** In ms. For so long a position is in memory only. On the road, the server has taken most of them by then. */
const IN_HAND = 2000

/** A position has its `body` until it is stored, and is then read from the store: hours without a network bring thousands. */
type Position = { body?: object; storedAs?: Promise<number> }

/**
 * Keeps new positions in memory, so that one which the server takes at once needn't be stored. The others are stored when a post fails,
 * after two seconds, or when the app is hidden. So a killed app loses the positions of its last two seconds at most.
 */
export function queueInHand(store: PositionQueue): QueueInHand {
  const inTurn = turns()
  const positions = new Map<number, Position>()
  let latest = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function stopTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function put(position: Position): number {
    positions.set(++latest, position)
    return latest
  }

  const fetchOlder = once(async () => {
    for (const id of await store.ids()) put({ storedAs: Promise.resolve(id) })
  })

  /** Puts the positions of earlier runs into the queue, once. False while the store can't be read; the next call tries again. */
  const isWhole = () =>
    fetchOlder().then(
      () => true,
      (fault) => {
        report(fault)
        return false
      },
    )

  /** Stores the positions that are in memory only. If the phone is full, the rest stays there until the next call. */
  const storeWaiting = () =>
    inTurn(async () => {
      stopTimer()
      // Stored before the older ones were read, a position would be found among them, and posted twice.
      if (!(await isWhole())) return
      for (const position of positions.values()) if (position.body && !(await keep(position))) return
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
      await isWhole()
      timer ??= setTimeout(storeWaiting, IN_HAND)
      return put({ body })
    },
    async ids() {
      await isWhole()
      return [...positions.keys()]
    },
    async get(id) {
      const position = positions.get(id)
      return position?.body ?? (position?.storedAs && store.get(await position.storedAs))
    },
    async remove(id) {
      const { storedAs } = positions.get(id) ?? {}
      positions.delete(id)
      if (positions.size === 0) stopTimer()
      const place = await storedAs?.catch(() => undefined)
      // A full phone may fail to delete the position. Then the next run posts it once more.
      if (place !== undefined) await store.remove(place).catch(report)
    },
    async count() {
      await isWhole()
      return positions.size
    },
  }
}
