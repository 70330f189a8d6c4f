import type { QueueTable } from './queues.ts'
import type { PageLoaders } from './screen/pages/pageStack.ts'
import { ownTimers } from './time/timers.ts'

/** The first round comes after one period, unless `first` says when. Each tests for itself whether there is work. */
export type Loop = [period: number, run: () => unknown, first?: number]

/** What a folder's `start.ts` brings to the app. Each step comes once a run, in this order. */
export type Folder = {
  /** By the names that `pushPage` opens them with. */
  pages?: PageLoaders
  /** What waits for the carrier, in the order in which it sets off. */
  queues?: QueueTable[]
  /** Before the log is open: it hears the folders below it, and hands them the functions that they ask for. */
  listen?(): void
  /** The settings are there; maybe nobody is signed in. */
  start?(): void
  loops?: Loop[]
  /** Somebody is signed in, and his log is here. */
  startWithDriver?(): void
  driverLoops?: Loop[]
}

export function startLoops(loops: Loop[] = []): void {
  for (const [period, run, first] of loops) {
    const { after, every } = ownTimers()
    every('round', period, () => void run())
    if (first) after('first round', first, () => void run())
  }
}
