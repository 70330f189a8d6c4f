// How far the driver drove in personal conveyance, in km. Written by recording/ only.
import { record } from '../../core/record.ts'

export const personalConveyance = record(() => ({
  /** On the shown day, and today. */
  totalPCOdometerForDay: 0,
  totalPCOdometerForCurrentDay: 0,
}))
