// What waits to be written to a Bluetooth-serial device. Written by link_serial/ only.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

export type QueuedCommand = {
  /** An adapter's text or a framed packet; absent where only `func` is to run. */
  cmd?: string | Uint8Array
  /** Absent until it is written. */
  timeSent?: number
  /** How long its reply may take, in ms; 10 s unless given. */
  timeout?: number
  /** Runs when its turn has come, before it is written. */
  func?: () => void
}

/** Oldest first, and only that one is under way. Nothing watches the queue. */
export const serialLink = record<{ cmdQ: QueuedCommand[] }>(() => ({ cmdQ: markRaw([]) }))
