// What the next pass through the framed device's bootloader is to do there.
import { FRAMED_DEVICE, getCurrentEngineConnection } from '../../config/facts/engineDevice.ts'
import { record } from '../../core/record.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { reconnectWished } from '../connection/serialState.ts'

export const bootloader = record(() => ({
  /** The device is in its bootloader, or on its way there or back. */
  isInBootloader: false,
  /**
   * The device is to get the firmware `flashFile`. If none is named and its program is damaged, it gets the default one.
   */
  isUpdateOrdered: false,
  flashFile: '',
  /** The device has no program any more, or not the whole of the new one yet. */
  isErased: false,
  /** Bytes of the image in a packet. */
  maxByteCount: 1024,
}))

/**
 * For the developers' page: orders new firmware, or takes the order back. The link is opened anew, as only a new
 * connection leads through the bootloader.
 */
export function toggleUpdateOrder(): void {
  // An update that has begun must be finished, over another connection if need be.
  if (getCurrentEngineConnection() !== FRAMED_DEVICE || bootloader.isErased) return
  bootloader.isUpdateOrdered = !bootloader.isUpdateOrdered
  if (bootloader.isUpdateOrdered && firmware.UPDATE_FW) bootloader.flashFile = firmware.UPDATE_FW
  reconnectWished.emit()
}
