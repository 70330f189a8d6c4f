import type { QueueTable } from './queues.ts'
import type { PageLoaders } from './screen/pages/pageStack.ts'
import { signal } from './signal.ts'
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

/** All loops of one period share a timer: the phone wakes up once for them. */
export function startLoops(loops: Loop[]): void {
  for (const period of new Set(loops.map(([period]) => period))) {
    const round = signal()
    for (const [, run] of loops.filter((loop) => loop[0] === period)) round.on(() => void run())
    ownTimers().every('round', period, round.emit)
  }
  for (const [, run, first] of loops) if (first) ownTimers().after('first round', first, () => void run())
}
