// What the device answers while it is given a new program.
import { configText } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { signal } from '../../core/signal.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { firmware } from '../../records/engine/firmware.ts'

/** For whoever sends the image. */
export const flashReplied = signal<'ready' | 'done' | 'failed' | 'refused'>()

export function hearFlashReply(text: string): void {
  const reply = replyOf(text)
  if (reply === 'done')
    void saveEldEdits(`Plugin Firmware updated to version ${target()}`, { type: AUDIT_NOTE })
  if (reply === 'failed') firmware.fmUpdateStatusError = 'Error Updating firmware'
  if (reply === 'failed' || reply === 'refused') firmware.startiOSixSocketDownloadInProcess = 0
  flashReplied.emit(reply)
}

function replyOf(text: string) {
  if (/Flash Successful|Flash: Success/.test(text)) return 'done'
  if (text.includes('Flash: Error')) return 'failed'
  return text.includes('Flash:') ? 'ready' : 'refused'
}

function target(): string {
  const isSecondGeneration = configText('MODEM_SN').length >= 12 || build.server40
  if (!isSecondGeneration) return firmware.UPDATE_FW
  return String(firmware.ioSixFwVersion).includes('B') ? firmware.UPDATE_FW5 : firmware.UPDATE_FW2
}
