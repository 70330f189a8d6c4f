import { notBuilt } from '../core/notBuilt.ts'

/** Brings the driver's positions of the last weeks from the server. */
export async function restoreGPSFromServer(): Promise<void> {
  notBuilt('restoreGPSFromServer')
}
