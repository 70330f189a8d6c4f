import { notBuilt } from '../../core/notBuilt.ts'

/** Leads the driver through what a working day begins with. */
export async function startMyDay(): Promise<void> {
  notBuilt('startMyDay')
}
