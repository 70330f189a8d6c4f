// A call from the carrier's office. Written by comms/ only.
import { record } from '../../core/record.ts'

export type VideoCall = {
  /** The office holds one open for this driver. */
  callActive: boolean
  /** 0 while none waits for an answer. */
  incomingCallTime: number
  /** The room of the conference. */
  incomingCallChannel: string
  incomingCallMessage: string
  /** Who may be in a call: names by person id. */
  companyDrivers: Record<number, string>
  /** The driver is in a call: its pictures lie over the page. */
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
