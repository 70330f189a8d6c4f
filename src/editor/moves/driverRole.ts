import { notBuilt } from '../../core/notBuilt.ts'

/** Asks whether the driver becomes the co-driver, or the driver again. */
export async function toggleCDL(): Promise<void> {
  notBuilt('toggleCDL')
}
