import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type UsbSerial = {
  onPlugged(listener: (plugged: boolean) => void): Stop
  /** Only in a browser: the driver picks the port there, just after a tap, before it can be opened. True if there is one now. */
  choose?(): Promise<boolean>
  open(baud: 115200, received: (bytes: Uint8Array) => void): Promise<Tried<void, 'refused' | 'failed'>>
  write(bytes: Uint8Array): Promise<Tried<void, 'failed'>>
  close(): Promise<void>
}
