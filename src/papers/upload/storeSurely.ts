import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'

const { after, cancel } = ownTimers()

const RETRY = 10 * SECOND

export const TODAYS_VEHICLE = "today's vehicle"

/** What the driver has said and the phone couldn't store yet, for example because it is full. Each has the function that stores it. */
const routeSaves = record(() => ({ owed: {} as Record<string, () => Promise<boolean>> }))

export const isOwed = (name: string) => name in routeSaves.owed

/**
 * Calls `store`, and again every 10 seconds until it returns true. Sign-out waits for that. A later call with the same name takes the place
 * of this one.
 */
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

/** While this is false, send nothing: the stored rows may be older than what the driver has said. */
export const isAllStored = () => Object.keys(routeSaves.owed).length === 0

/** Tries to store all of it now. False if some of it is still in memory only. */
export async function storeOwed(): Promise<boolean> {
  return (await Promise.all(Object.keys(routeSaves.owed).map(settle))).every(Boolean)
}
