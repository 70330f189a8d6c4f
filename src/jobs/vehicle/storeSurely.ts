import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { routeSaves } from '../../records/route/routeSaves.ts'

const { after, cancel } = ownTimers()

const RETRY = 10 * SECOND

/**
 * What a full phone doesn't take is tried again until it does, and nobody leaves before. A later save of the same name takes
 * its place.
 */
export async function storeSurely(name: string, store: () => Promise<boolean>): Promise<boolean> {
  const { owed } = routeSaves
  cancel(name)
  owed[name] = store
  const isStored = await store()
  if (owed[name] !== store) return isStored
  if (isStored) delete owed[name]
  else after(name, RETRY, () => void storeSurely(name, store))
  return isStored
}

/** False when some of it is in memory only. */
export async function storeOwed(): Promise<boolean> {
  const tries = Object.entries(routeSaves.owed).map(([name, store]) => storeSurely(name, store))
  return (await Promise.all(tries)).every(Boolean)
}
