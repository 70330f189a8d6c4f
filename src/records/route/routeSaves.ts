// How often the driver's word on a day's vehicle was stored, or taken by the carrier, in this run. Written by jobs/vehicle/
// and manifest/past/.
import { record } from '../../core/record.ts'

/** What the carrier says in answer to a request from before the last one may be about another truck. */
export const routeSaves = record(() => ({
  count: 0,
  /** The phone's store, full perhaps, hasn't taken the last one yet. */
  isOwed: false,
}))
