// What the driver has said of his vehicle and load, and the phone's store, full perhaps, hasn't taken yet. Written by
// `storeSurely` (jobs/vehicle/).
import { record } from '../../core/record.ts'

export const TODAYS_VEHICLE = "today's vehicle"
export const papersOf = (day: number) => `papers of ${day}`

/** Each by its name, with what stores it. */
export const routeSaves = record(() => ({ owed: {} as Record<string, () => Promise<boolean>> }))
