// What the driver has said of his vehicle and load, and the phone's store, full perhaps, hasn't taken yet. Written by jobs/vehicle/
// and manifest/.
import { record } from '../../core/record.ts'

export const TODAYS_VEHICLE = "today's vehicle"

export const routeSaves = record(() => ({ owed: [] as string[] }))

/** `what` is tried again under its name until it is stored. */
export function noteSave(what: string, isStored: boolean): void {
  const others = routeSaves.owed.filter((owed) => owed !== what)
  routeSaves.owed = isStored ? others : [...others, what]
}
