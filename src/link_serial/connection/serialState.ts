// What the parts of the Bluetooth serial link know among themselves.
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'

type Family = {
  /** The link is open and the queue empty. */
  begin(): void
  /** The link is closed or lost. May be called again. */
  end(): void
  /** True while the device runs its application. If it falls silent then, it is told to run. */
  takesRunCommand?(): boolean
}

/** What talks over the link: an adapter in lines that end with CR, the framed device in bytes that come cut anywhere. */
export type SerialFamily = Family &
  ({ hearLine(line: string): void } | { hearBytes(bytes: Uint8Array): void })

export const serial = record(() => ({
  /** The value of `ENABLE_ENGINE_CONNECTION` under which the link was opened; 0 while it is closed. */
  openFor: 0,
  /** When the device last said anything, and when that was last understood. */
  lastCommandResponse: 0,
  lastProcessedResponse: Date.now(),
  /** An accessory has the phone's serial client for itself. */
  isLent: false,
  /** The driver is asked for his adapter: none is picked for him meanwhile. */
  isChoosing: false,
}))

/** The link is open, or lent to an accessory, or the driver is choosing: no engine device is looked for now. */
export const isTaken = () => serial.openFor !== 0 || serial.isLent || serial.isChoosing

/** Call after each packet or reply that could be read. After a minute without that, the link is opened anew. */
export function noteProcessedResponse(): void {
  serial.lastProcessedResponse = Date.now()
}

/** Call it when nobody has asked the device anything for a while, as the phone slept: it wasn't silent. */
export function listenAnew(): void {
  serial.lastCommandResponse = Date.now()
  noteProcessedResponse()
}

/** The link must be closed and opened again. */
export const reconnectWished = signal()

/** The link is open, and the device or its truck doesn't answer. */
export const silenceNoticed = signal()
