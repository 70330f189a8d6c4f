import { notBuilt } from '../core/notBuilt.ts'

/** Begins the new log day, if there is one. */
export async function processMidnight(): Promise<void> {
  notBuilt('processMidnight')
}

/** The same, now and at every midnight from now on. */
export async function processMidnightAndReset(): Promise<void> {
  notBuilt('processMidnightAndReset')
}

/** Every 30 seconds while somebody is signed in. */
export async function checkDay(): Promise<void> {
  notBuilt('checkDay')
}
