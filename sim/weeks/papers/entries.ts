import { SECOND } from '../../../src/core/text/units.ts'
import type { Random } from '../../random.ts'

/** Something that the driver entered beside his duties. Its number stands in it, so that it is known again. */
export type Entry = {
  kind: string
  number: number
  at: number
  /** `unknown`: the app ended before it answered, and may have stored it or not. */
  outcome: 'unknown' | 'stored' | 'refused'
  /** Of a delivery or a stop: where. Of what he adds to a past day: when. */
  place?: number
}

/** A driver with his papers, on stepped time or in a browser. */
export type Clerk = {
  /** On his phone's pages. Without them, on those of the app that was started last. */
  hands?: () => Promise<Hands>
  random: Random
  entries: Entry[]
  passes(ms: number): Promise<void>
  isAppDead(): boolean
  /** Hears of an entry before the app does, and again when that has answered. */
  notes(entry: Entry): unknown
}

/**
 * `store` answers whether the app has taken it; undefined where that isn't known yet. The driver waits for that for a
 * minute at most, as long as the app lives; whatever he does on the way comes in `meanwhile`.
 */
export async function enter(
  clerk: Clerk,
  kind: string,
  store: (number: number) => Promise<boolean | undefined>,
  { meanwhile, place }: { meanwhile?: (number: number) => Promise<void>; place?: number } = {},
): Promise<Entry> {
  const { entries, passes, isAppDead, notes } = clerk
  const entry: Entry = { kind, number: 100 + entries.length, at: Date.now(), outcome: 'unknown', place }
  entries.push(entry)
  await notes(entry)
  void store(entry.number).then((isStored) => {
    if (isAppDead() || isStored === undefined) return
    entry.outcome = isStored ? 'stored' : 'refused'
    notes(entry)
  })
  await meanwhile?.(entry.number)
  for (let left = 60; left > 0 && entry.outcome === 'unknown' && !isAppDead(); left--) await passes(SECOND)
  return entry
}

export type Hands = typeof import('./hands.ts')
export const lastHands = () => import('./hands.ts')

/** The queues in which something still waits. A working day stays until it ends; the log and the engine have their own tests. */
export async function unsentWork(hands = lastHands): Promise<string[]> {
  const { countUnsent, db } = await hands()
  const unsent = Object.entries(await countUnsent())
  const waiting = unsent.filter(
    ([table, count]) => count > 0 && !['elog', 'periodic', 'clockdaylog'].includes(table),
  )
  const tickets = await db.read('SELECT 1 FROM tickets')
  return [...waiting.map(([table, count]) => `${table} ${count}`), ...tickets.map(() => 'a ticket')]
}
