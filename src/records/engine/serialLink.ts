// The commands that wait to be written to a Bluetooth-serial device. Written by link_serial/ only.
import { markRaw } from 'vue'
import { record } from '../../core/record.ts'

export type QueuedCommand = {
  /** A text for an adapter, or a framed packet. Absent if only `func` is to run. */
  cmd?: string | Uint8Array
  /** Absent until the command is written. */
  timeSent?: number
  /** In ms: how long the reply may take. If not given, 10 s. */
  timeout?: number
  /** Runs just before the command is written. */
  func?: () => void
}

/** Oldest first. Only the first command is under way. The queue isn't reactive. */
export const serialLink = record<{ cmdQ: QueuedCommand[] }>(() => ({ cmdQ: markRaw([]) }))
