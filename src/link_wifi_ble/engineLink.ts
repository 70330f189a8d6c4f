import { notBuilt } from '../core/notBuilt.ts'

/** Starts the link to the engine device that the driver uses, if it doesn't run. */
export async function startOBD(): Promise<void> {
  notBuilt('startOBD')
}
