// How far the truck has driven without a valid position. Written by recording/ only.
import { record } from '../../core/record.ts'

export type PositionLoss = {
  /** The position service fails. */
  locationError: boolean
  /** Since when it has failed for more than 8 km; 0 while it hasn't. */
  locationErrorTime: number
  /** The engine's odometer in km when it began to fail, and when that was; 0 while it works. */
  locationErrorOdometer: number
  locationErrorOdometerStartTime: number
  /** When the 8 km were full. */
  locationErrorOdometerStartTime8K: number
  /** Over the day. */
  locationErrorOdometerCumulativeTime: number
  /** When it was reported; 0 again with a new day. */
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
