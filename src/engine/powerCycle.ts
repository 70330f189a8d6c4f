import { notBuilt } from '../core/notBuilt.ts'

/** Writes the log's row of an engine that was shut down (131) or started (132), or of a device that got power (133). */
export function savePowerCycle(_status: 131 | 132 | 133, _at: number, _assetid: number): void {
  notBuilt('savePowerCycle')
}
