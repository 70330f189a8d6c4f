// How often the app asks the engine devices, and for how much. Times are in ms. Written by server/, and by jobs/ as the job list says.
import { record } from '../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'

export type EngineTuning = {
  /** The time between two reads of a Bluetooth-serial adapter. */
  modemReadFrequency: number
  /** For each feature of the device: the time between two requests of its data; 0: never. */
  eLDFeatureWait: number[]
  /** How long a feature's data is streamed; 0: no feature is. */
  eLDFeatureStreamLength: number
  getFeatureDataFromPluginFromDriving: boolean
  getFeatureDataFromPluginToDriving: boolean
  /** A stored record may be dated so far ahead of the phone's clock. */
  maxHistTimeOffest: number
  /** How many stored records are asked for at a time, and the pause after that. */
  getHistoryCnt: number
  pauseBetweenHistoryRequest: number
  /** How many stored records a framed J1939 device is asked for at a time; 0: all that it has. */
  HistoryRecordCount: number
  /** After so long a silence, the device counts as without power. */
  localReportPluginNotPowered: number
}

export const engineTuning = record<EngineTuning>(() => ({
  modemReadFrequency: 10 * SECOND,
  eLDFeatureWait: Array<number>(7).fill(15 * MINUTE),
  eLDFeatureStreamLength: 0,
  getFeatureDataFromPluginFromDriving: false,
  getFeatureDataFromPluginToDriving: false,
  maxHistTimeOffest: 24 * HOUR,
  getHistoryCnt: 5,
  pauseBetweenHistoryRequest: 3 * SECOND,
  HistoryRecordCount: 8,
  localReportPluginNotPowered: 10 * MINUTE,
}))
