import { signal } from '../core/signal.ts'
import type { Road } from '../records/engine/engineHeard.ts'

/** One connection to an engine device, from its opening to its end. The links make one; answers go back over it. */
export type DeviceLine = {
  road: Exclude<Road, 'Bluetooth serial'>
  /** A command without its line end and framing; to a PT30 the text as it stands, in one write. False when it didn't go out. */
  write(command: string): Promise<boolean>
}

/** A live record came over the line: the device is well. */
export const liveRecordCame = signal<DeviceLine>()

/** What the engine's folder finds out, and the links see to. */
export type LinkNews =
  /** It brings nothing but noise, takes no command, or leads to a device that was left behind. */
  | 'broken'
  /** The device's records come over another road, too. */
  | 'comes twice'
  /** The device looks for the phone's group in vain. */
  | 'no group'
  /** The device's clock and position stand still. */
  | 'stuck'
  | 'truck sets off'
  /** The truck's speed is wanted at once. */
  | 'speed wanted'

export const linkNews = signal<LinkNews>()

/** A data stream of the device is to be switched: `switchStream`. */
export const streamWished = signal<{ idx: number; on: boolean }>()
