import { notBuilt } from '../../core/notBuilt.ts'

/** Waits for a device on the phone's USB socket, and talks to it. */
export async function startSerialConnection(): Promise<void> {
  notBuilt('startSerialConnection')
}

export async function checkPairingFromSerial(): Promise<void> {
  notBuilt('checkPairingFromSerial')
}
