import type { DriversRow } from '../driversRow.ts'

export const NEW_STOP = 'N'
export const STOP_REMOVED = 'R'
/** The stop is due at another time. */
export const STOP_MOVED = 'U'
/** A location is deleted from the carrier's list. */
export const LOCATION_DELETED = 'D'

/** A change of the route, made on the phone, on its way to the server. Columns that this kind of change doesn't need are null. */
export type UnscheduledstopRow = Partial<DriversRow> & {
  rowid: number
  type: typeof NEW_STOP | typeof STOP_REMOVED | typeof STOP_MOVED | typeof LOCATION_DELETED
  jobid: number | null
  /** -1 for a location. */
  routeid: number | null
  /** When the stop is due, or when the change was made. */
  stoptime: number
  lat: number | null
  lon: number | null
  /** 1: the location is deleted. */
  fld1: number | null
  /** The stop's `RouteDetailID`. */
  fld2: number | null
  /** The stop's `WorkName`. */
  fld3: string | null
  /** The new time of day, "HH:MM:SS". */
  fld4: string | null
  /** When the row was written. It orders the queue, and the server knows a repeated row by it: no two rows have the same. */
  fld5: number
}
