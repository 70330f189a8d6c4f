import type { Tried } from '../tried.ts'

export type SerialDevice = {
  address: string
  name: string
  /** The driver has picked this device himself, in a browser's list. */
  isChosen?: true
}

/** The app has one connection of this kind at a time. */
export type BluetoothSerial = {
  isEnabled(): Promise<boolean>
  enable(): Promise<Tried<void, 'refused'>>
  paired(): Promise<SerialDevice[]>
  discover(): Promise<SerialDevice[]>
  /** Opens the phone's own page for pairing devices. */
  openSettings?(): void
  connect(address: string, lost: () => void): Promise<Tried<void, 'failed'>>
  disconnect(): Promise<void>
  onLine(end: string, received: (line: string) => void): () => void
  onBytes(received: (bytes: Uint8Array) => void): () => void
  write(content: string | Uint8Array): Promise<Tried<void, 'failed'>>
}
