// What the driver has said of his route and the phone's store, full perhaps, hasn't taken yet. Written by jobs/vehicle/ and manifest/.
import { record } from '../../core/record.ts'

export const routeSaves = record(() => ({
  /** The last save of today's vehicle. */
  isOwed: false,
  /** Past days with a correction. */
  owedDays: [] as number[],
}))
