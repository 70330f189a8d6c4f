import { notBuilt } from '../../core/notBuilt.ts'
import type { SerialRoad } from '../../link_wifi_ble/serialRoad.ts'

/** Picks and connects the Bluetooth adapter of the truck, unless it is connected. */
export async function checkBlueTooth(): Promise<void> {
  notBuilt('checkBlueTooth')
}

export const bluetoothSerial: SerialRoad = {
  start: () => notBuilt('connectToDevice'),
  stop: () => notBuilt('disconnectDevice'),
  isUp: () => false,
  checkBTConnection: async () => notBuilt('checkBTConnection'),
  askSpeed: () => notBuilt('commandToQ 010D1'),
}
