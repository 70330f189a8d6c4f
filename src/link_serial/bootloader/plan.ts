// What the next pass through the framed device's bootloader is to do there.
import { FRAMED_DEVICE, getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { record } from '../../core/record.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { reconnectWished } from '../connection/serialState.ts'

export const bootloader = record(() => ({
  /** The device is in its bootloader, or on its way there or back. */
  hBLMode: false,
  /** Its program is to be replaced by `flashFile`, or by the carrier's default when it is damaged and none is named. */
  hBLDownloadToFlash: false,
  flashFile: '',
  /** The device has no program any more, or not the whole of the new one yet. */
  isErased: false,
  /** Bytes of the image in a packet. */
  maxByteCount: 1024,
}))

/** Switches the flash on or off, for the developers' page, and connects anew: each connection is a pass. */
export function toggleBootMode(): void {
  // A flash that has begun is finished, over another connection if need be.
  if (getCurrentEngineConnection() !== FRAMED_DEVICE || bootloader.isErased) return
  bootloader.hBLDownloadToFlash = !bootloader.hBLDownloadToFlash
  if (bootloader.hBLDownloadToFlash && firmware.UPDATE_FW) bootloader.flashFile = firmware.UPDATE_FW
  reconnectWished.emit()
}
