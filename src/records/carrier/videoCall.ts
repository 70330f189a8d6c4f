// A video call of the carrier's office. Written by comms/ only.
import { record } from '../../core/record.ts'

export type VideoCall = {
  /** The office keeps a call open for the driver. */
  callActive: boolean
  /** When the office rang; 0 while no call waits for the driver's answer. */
  incomingCallTime: number
  /** The room of the conference. */
  incomingCallChannel: string
  incomingCallMessage: string
  /** Names of those who may be in a call, by person id. */
  companyDrivers: Record<number, string>
  /** The driver is in the call. Its pictures lie over the page. */
  isInChat: boolean
}

export const videoCall = record<VideoCall>(() => ({
  callActive: false,
  incomingCallTime: 0,
  incomingCallChannel: '',
  incomingCallMessage: '',
  companyDrivers: {},
  isInChat: false,
}))
