import { deviceLog } from '../../core/deviceLog.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { phone } from '../../platform/phone.ts'
import { SERVICES } from './connection.ts'

export async function scan(seconds: number, seen: (device: LeDevice) => void): Promise<void> {
  try {
    await phone.bluetoothLe?.scan({ seconds, services: SERVICES }, seen)
  } catch (fault) {
    deviceLog(`BLE: scan failed: ${fault}`)
  }
}

/** True as soon as a device is the one sought; false after ten seconds. */
export const scanFor = (isSought: (device: LeDevice) => boolean) =>
  new Promise<boolean>((answer) => {
    void scan(10, (device) => isSought(device) && answer(true)).then(() => answer(false))
  })
