import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { routeSaves, TODAYS_VEHICLE } from '../../records/route/routeSaves.ts'

const { after, cancel } = ownTimers()

const RETRY = 10 * SECOND

/**
 * What a full phone doesn't take is tried again until it does, and nobody leaves before. Today's vehicle is saved whole: the last
 * one counts. Of a past day each save may tell something else, so the earlier ones go first.
 */
export function storeSurely(name: string, store: () => Promise<boolean>): Promise<boolean> {
  const { owed } = routeSaves
  const earlier = name === TODAYS_VEHICLE ? undefined : owed[name]
  owed[name] = earlier ? async () => (await earlier()) && store() : store
  return settle(name)
}

async function settle(name: string): Promise<boolean> {
  const { owed } = routeSaves
  cancel(name)
  const store = owed[name]
  const isStored = await store()
  if (owed[name] !== store) return isStored
  if (isStored) delete owed[name]
  else after(name, RETRY, () => void settle(name))
  return isStored
}

/** While it isn't, what waits for the carrier may take back what he has said. */
export const isAllStored = () => Object.keys(routeSaves.owed).length === 0

/** False when some of it is in memory only. */
export async function storeOwed(): Promise<boolean> {
  return (await Promise.all(Object.keys(routeSaves.owed).map(settle))).every(Boolean)
}
