import type { QueueTable } from './queues.ts'
import type { PageLoaders } from './screen/pages/pageStack.ts'
import { signal } from './signal.ts'
import { ownTimers } from './time/timers.ts'

/** `run` is called after each period and, with `first`, also once after that delay. It tests itself whether there is work. */
export type Loop = [period: number, run: () => unknown, first?: number]

/** What a folder's `start.ts` brings to the app. `listen`, `start` and `startWithDriver` are each called once a run, in this order. */
export type Folder = {
  /** Under the names with which `pushPage` opens them. */
  pages?: PageLoaders
  /** The tables whose rows wait for the carrier, in the order in which they are sent. */
  queues?: QueueTable[]
  /** Called before the log is open. The folder listens to the signals of lower ones, and gives them the functions that they ask for. */
  listen?(): void
  /** Called when the settings are loaded. Maybe nobody is signed in. */
  start?(): void
  /** Begin with `start`. */
  loops?: Loop[]
  /** Called when a driver is signed in. */
  startWithDriver?(): void
  /** Begin with `startWithDriver`. */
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
