import { notBuilt } from '../core/notBuilt.ts'

/** Brings the log of the last two weeks from the server, where the phone doesn't hold it whole. */
export async function getELogData(): Promise<void> {
  notBuilt('getELogData')
}
