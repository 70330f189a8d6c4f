// The malfunctions that an ELD must report, and when each was last reported. Written by whoever finds one.
import { record } from '../../core/record.ts'
import { HOUR } from '../../core/text/units.ts'

export type Malfunctions = {
  /** False in the first seconds after the sign-in: no malfunction is noted yet. */
  startReportingEldEvents: boolean
  /** In ms: the same malfunction isn't reported again for so long. */
  eldEventReportFrequency: number
  /** Since when the database can store nothing; 0 while it can. */
  unableToRecordData: number
  /** How many damaged packets have come from the engine device in a row. */
  synchronizeError: number
  /** The device's clock lags behind. */
  pluginTimingErr: boolean
  /** The device's own program is damaged. */
  pluginProgramFail: boolean
  /** How many phones have the route's truck; 0 if only this one does. */
  multipleTruckAssignedCheck: number
  /** The truck of which the server said so. */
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
