// What the device answers while it is given a new program.
import { configNumber, configText } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { signal } from '../../core/signal.ts'
import { MINUTE } from '../../core/units.ts'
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

/** A transfer that has stalled would keep the history and the watchdog off the link for ever. */
export function watchFirmwareTransfer(): void {
  const { startiOSixSocketDownloadInProcess: startedAt, lastWrittenfwUpdatePercent } = firmware
  const allowed = configNumber('USE_BLE_FW_UPDATE') === 1 ? 40 * MINUTE : 2 * MINUTE
  if (!startedAt) firmware.iOSixSocketDownloadInProcess = 0
  else if (Date.now() - startedAt > allowed && Date.now() - lastWrittenfwUpdatePercent >= 2 * MINUTE) {
    deviceLog('The firmware transfer has stalled, and is over')
    firmware.startiOSixSocketDownloadInProcess = 0
  }
}
