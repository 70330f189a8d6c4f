// Reads what the device answers during a firmware update.
import { configNumber } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue, timeSince } from '../../core/time/timeSince.ts'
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

/** Ends a transfer that has stalled. As long as one is under way, the device is asked for no records, and gets no signs of life. */
export function watchFirmwareTransfer(): void {
  const { updateBegunAt, percentSetAt } = firmware
  const allowed = configNumber('USE_BLE_FW_UPDATE') === 1 ? 40 * MINUTE : 2 * MINUTE
  if (!updateBegunAt) firmware.webUploadBegunAt = 0
  else if (isDue(updateBegunAt, allowed) && timeSince(percentSetAt) >= 2 * MINUTE) {
    deviceLog('The firmware transfer has stalled, and is over')
    firmware.updateBegunAt = 0
  }
}
