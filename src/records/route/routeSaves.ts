// How the last save of the route's vehicle went in this run. Written by jobs/vehicle/.
import { record } from '../../core/record.ts'

export const routeSaves = record(() => ({
  /** The phone's store, full perhaps, hasn't taken it yet. */
  isOwed: false,
}))
