import type { Tried } from '../tried.ts'

export type SerialDevice = {
  address: string
  name: string
  /** The driver has picked it himself, in a browser's chooser. */
  isChosen?: true
}

/** One connection at a time for the whole app. */
export type BluetoothSerial = {
  isEnabled(): Promise<boolean>
  enable(): Promise<Tried<void, 'refused'>>
  paired(): Promise<SerialDevice[]>
  discover(): Promise<SerialDevice[]>
  /** The phone's own page, on which devices are paired. */
  openSettings?(): void
  connect(address: string, lost: () => void): Promise<Tried<void, 'failed'>>
  disconnect(): Promise<void>
  onLine(end: string, received: (line: string) => void): () => void
  onBytes(received: (bytes: Uint8Array) => void): () => void
  write(content: string | Uint8Array): Promise<Tried<void, 'failed'>>
}
