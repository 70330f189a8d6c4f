import { signal } from '../../core/signal.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { targetFirmware } from './targetFirmware.ts'

/** For the code that sends the firmware. */
export const flashReplied = signal<'ready' | 'done' | 'failed' | 'refused'>()

export function hearFlashReply(text: string): void {
  const reply = replyOf(text)
  if (reply === 'done') {
    // The version that was sent counts: the carrier may want another one by now.
    const version = firmware.sentVersion || targetFirmware()
    void saveEldEdits(`Plugin Firmware updated to version ${version}`, { type: AUDIT_NOTE })
  }
  flashReplied.emit(reply)
}

function replyOf(text: string) {
  if (/Flash Successful|Flash: Success/.test(text)) return 'done'
  if (text.includes('Flash: Error')) return 'failed'
  return text.includes('Flash:') ? 'ready' : 'refused'
}
