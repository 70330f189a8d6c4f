import { notBuilt } from '../../core/notBuilt.ts'

/** Opens the text link to the device whose access point the phone has joined. */
export async function openIOSixSocket(): Promise<void> {
  notBuilt('openIOSixSocket')
}

export async function closeIOSixSocket(): Promise<void> {
  notBuilt('closeIOSixSocket')
}
