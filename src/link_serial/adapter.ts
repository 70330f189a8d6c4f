import { notBuilt } from '../core/notBuilt.ts'

/** Picks and connects the Bluetooth adapter of the truck, unless it is connected. */
export async function checkBlueTooth(): Promise<void> {
  notBuilt('checkBlueTooth')
}
