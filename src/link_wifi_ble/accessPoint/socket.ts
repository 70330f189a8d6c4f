import { notBuilt } from '../../core/notBuilt.ts'
import type { TextSocket } from './textSocket.ts'

/** The connection to the device whose access point the phone has joined. */
export const accessPointSocket = (): TextSocket | undefined => undefined

/** Opens the text link to the device whose access point the phone has joined. */
export async function openIOSixSocket(): Promise<void> {
  notBuilt('openIOSixSocket')
}

export async function closeIOSixSocket(): Promise<void> {
  notBuilt('closeIOSixSocket')
}
