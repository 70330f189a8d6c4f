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

  /** False while the store can't be read. It is asked again, and what comes meanwhile can be posted. */
  const isWhole = () =>
    fetchOlder().then(
      () => true,
      (fault) => {
        report(fault)
        return false
      },
    )

  /** What a full phone refuses stays in hand with all that came after it, and is tried again with the next one. */
  const storeWaiting = () =>
    inTurn(async () => {
      stopTimer()
      // Else it would be found there as an older one.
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
      // One that a full phone can't let go is posted once more by the next run, and holds up no other.
      if (place !== undefined) await store.remove(place).catch(report)
    },
    async count() {
      await isWhole()
      return positions.size
    },
  }
}
