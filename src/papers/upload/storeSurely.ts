import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'

const { after, cancel } = ownTimers()

const RETRY = 10 * SECOND

export const TODAYS_VEHICLE = "today's vehicle"

/** What the driver has said, and the phone's store, full perhaps, hasn't taken yet: each by its name, with what stores it. */
const routeSaves = record(() => ({ owed: {} as Record<string, () => Promise<boolean>> }))

export const isOwed = (name: string) => name in routeSaves.owed

/** What a full phone doesn't take is tried again until it does, and nobody leaves before. */
export function storeSurely(name: string, store: () => Promise<boolean>): Promise<boolean> {
  routeSaves.owed[name] = store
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
