import type { Tried } from '../tried.ts'

/** Data arrives in pieces that may begin and end anywhere. A closed socket can be opened again. */
export type Socket = {
  open(host: string, port: number): Promise<Tried<void, 'failed'>>
  write(bytes: Uint8Array): Promise<Tried<void, 'failed'>>
  endSending(): void
  close(): Promise<void>
}
export type SocketEvents = {
  data(bytes: Uint8Array): void
  failed(message: string): void
  closed(): void
}
export type Sockets = { create(events: SocketEvents): Socket }
