import { notBuilt } from '../../core/notBuilt.ts'

/** The panel of the special moves. */
export async function setManualMove(): Promise<void> {
  notBuilt('setManualMove')
}
