import { closeSetUpPages } from './walk.ts'

/** Stores the results and closes the set-up. */
export async function doneQuickStart(): Promise<void> {
  await closeSetUpPages()
}
