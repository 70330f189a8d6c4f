// A device's access point leads to no server: the phone's Wi-Fi belongs to the device and to the internet by turns.
import { notBuilt } from '../../core/notBuilt.ts'

/** The device's turn begins. */
export function startIoSixConnectTimer(): void {
  notBuilt('startIoSixConnectTimer')
}
