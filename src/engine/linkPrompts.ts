import { notBuilt } from '../core/notBuilt.ts'

/** Asks a driver whose engine device doesn't answer what he wants to do about it. */
export async function checkForEngineLink(): Promise<void> {
  notBuilt('checkForEngineLink')
}
