// What the log must own up to: its malfunctions and when each was last reported. Written by whoever finds one.
import { record } from '../../core/record.ts'
import { HOUR } from '../../core/text/units.ts'

export type Malfunctions = {
  /** Events count only from some time after the sign-in. */
  startReportingEldEvents: boolean
  /** Between two reports of the same event. */
  eldEventReportFrequency: number
  /** Since when the database takes nothing; 0 while it does. */
  unableToRecordData: number
  /** The server takes nothing, and since when. */
  unableToTransferData: boolean
  unableToTransferDataTime: number
  /** Too much driving has no driver. */
  unidentifiedErr: boolean
  /** Bad packets of the engine device in a row. */
  synchronizeError: number
  /** The device's clock lags behind. */
  pluginTimingErr: boolean
  /** The device's own program is damaged. */
  pluginProgramFail: boolean
  /** How many phones claim the route's truck; 0 while it is only this one. */
  multipleTruckAssignedCheck: number
  /** The truck that this was told of. */
  multipleTruckAssignedCheckID: number
  lastPowerMalfunctionReport: number
  lastUnidentDriveMalfunctionReport: number
  lastSyncMalfunctionReport: number
  lastDataTxReport: number
  lastDataTxMalfunctionReport: number
}

export const malfunctions = record<Malfunctions>(() => ({
  startReportingEldEvents: false,
  eldEventReportFrequency: HOUR,
  unableToRecordData: 0,
  unableToTransferData: false,
  unableToTransferDataTime: 0,
  unidentifiedErr: false,
  synchronizeError: 0,
  pluginTimingErr: false,
  pluginProgramFail: false,
  multipleTruckAssignedCheck: 0,
  multipleTruckAssignedCheckID: 0,
  lastPowerMalfunctionReport: 0,
  lastUnidentDriveMalfunctionReport: 0,
  lastSyncMalfunctionReport: 0,
  lastDataTxReport: 0,
  lastDataTxMalfunctionReport: 0,
}))
