import { signal } from '../core/signal.ts'
import type { Road } from '../records/engine/engineHeard.ts'

/** One connection to an engine device, from its opening to its end. The links make it. Commands to the device go out through `write`. */
export type DeviceLine = {
  road: Exclude<Road, 'Bluetooth serial'>
  /** `command`: without line end and framing. Only a PT30 gets it as it stands, in one write. False if it didn't go out. */
  write(command: string): Promise<boolean>
}

/** A live record came over the line: the device is well. */
export const liveRecordCame = signal<DeviceLine>()

/** What the code in engine/ finds out about the link, and the links must act on. */
export type LinkNews =
  /** The link brings nothing but noise, takes no command, or leads to a device that was left behind. */
  | 'broken'
  /** The device's records come over another link, too. */
  | 'comes twice'
  /** The device can't find the phone's Wi-Fi Direct group. */
  | 'no group'
  /** The device's clock and position stand still. */
  | 'stuck'
  | 'truck sets off'
  /** The truck's speed is wanted at once. */
  | 'speed wanted'

export const linkNews = signal<LinkNews>()

/** The links switch this data stream of the device on or off. */
export const streamWished = signal<{ idx: number; on: boolean }>()
