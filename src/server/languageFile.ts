import { notBuilt } from '../core/notBuilt.ts'

/** Brings the newest translations. */
export async function loadLanguages(): Promise<void> {
  notBuilt('loadLanguages')
}
