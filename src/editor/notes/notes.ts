import { notBuilt } from '../../core/notBuilt.ts'
import type { LogItem, Violation } from '../../records/log/eLogData.ts'

/** The panel with the note of a duty row or a violation of the shown day. */
export async function enterViolationReason(_entry: LogItem | Violation): Promise<void> {
  notBuilt('enterViolationReason')
}
