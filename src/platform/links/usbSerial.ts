import type { Stop } from '../stop.ts'
import type { Tried } from '../tried.ts'

export type UsbSerial = {
  onPlugged(listener: (plugged: boolean) => void): Stop
  open(baud: 115200, received: (bytes: Uint8Array) => void): Promise<Tried<void, 'refused' | 'failed'>>
  write(bytes: Uint8Array): Promise<Tried<void, 'failed'>>
  close(): Promise<void>
}
