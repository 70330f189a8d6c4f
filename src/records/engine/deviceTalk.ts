// What the app asks an IOSiX device, and what it answers, beside the engine's records. Written by engine/ and the links. jobs/ deletes the
// debug text when the server has it.
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'

export type DeviceTalk = {
  /** When the server asked for the device's debug text; 0 while it doesn't. */
  debugDataRequest: number
  /** When the device was last asked for it. */
  debugDataRequestInProgress: number
  /** The device's debug text, until the server has it. */
  iOSixDebugResponse: string
  /** The device's address in the Wi-Fi Direct group. */
  wifiDirectIP: string
  /** For each feature of the device: when its stream was last switched on. */
  eLDFeatureStatus: number[]
}

export const deviceTalk = record<DeviceTalk>(() => ({
  debugDataRequest: 0,
  debugDataRequestInProgress: 0,
  iOSixDebugResponse: '',
  wifiDirectIP: '',
  eLDFeatureStatus: Array<number>(7).fill(0),
}))

/** While the device gathers its debug text, nothing else is written to it. */
export const isAnsweringDebug = () => timeSince(deviceTalk.debugDataRequestInProgress) < 5 * SECOND
