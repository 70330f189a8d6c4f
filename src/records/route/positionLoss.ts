// How far the truck has driven without a valid position. Written by recording/ only.
import { record } from '../../core/record.ts'

export type PositionLoss = {
  /** The position service fails. */
  locationError: boolean
  /** When the truck had driven 8 km without a valid position; 0 until then. */
  locationErrorTime: number
  /** The engine's odometer in km when the service began to fail, and the time of that. Both 0 while it works. */
  locationErrorOdometer: number
  locationErrorOdometerStartTime: number
  /** The same moment as `locationErrorTime`. From then on, the time counts as lost. */
  locationErrorOdometerStartTime8K: number
  /** How long positions were lost today, before the running loss. */
  locationErrorOdometerCumulativeTime: number
  /** When today's loss was reported as a malfunction; 0 if it wasn't. */
  locationErrorReport: number
}

export const positionLoss = record<PositionLoss>(() => ({
  locationError: false,
  locationErrorTime: 0,
  locationErrorOdometer: 0,
  locationErrorOdometerStartTime: 0,
  locationErrorOdometerStartTime8K: 0,
  locationErrorOdometerCumulativeTime: 0,
  locationErrorReport: 0,
}))
