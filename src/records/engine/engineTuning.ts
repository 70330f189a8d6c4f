// How the engine devices are asked. Written by server/, and by jobs/ what comes with the job list.
import { record } from '../../core/record.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'

export type EngineTuning = {
  /** Between two reads of a Bluetooth-serial adapter. */
  modemReadFrequency: number
  /** By feature of the device: the time between two requests of its data; 0 is never. */
  eLDFeatureWait: number[]
  /** How long a feature's data flows; 0 keeps all off. */
  eLDFeatureStreamLength: number
  getFeatureDataFromPluginFromDriving: boolean
  getFeatureDataFromPluginToDriving: boolean
  /** How far ahead of the phone's clock a stored record may be. */
  maxHistTimeOffest: number
  /** Stored records are asked for so many at a time, with a pause after each. */
  getHistoryCnt: number
  pauseBetweenHistoryRequest: number
  /** The same of a framed J1939 device. */
  HistoryRecordCount: number
  /** A device that is silent for so long has no power. */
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
