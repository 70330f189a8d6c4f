import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type UsbSerial = {
  onPlugged(listener: (plugged: boolean) => void): Stop
  /** Straight after a tap: a browser opens no port that its driver hasn't shown it. True when there is one. */
  choose?(): Promise<boolean>
  open(baud: 115200, received: (bytes: Uint8Array) => void): Promise<Tried<void, 'refused' | 'failed'>>
  write(bytes: Uint8Array): Promise<Tried<void, 'failed'>>
  close(): Promise<void>
}
