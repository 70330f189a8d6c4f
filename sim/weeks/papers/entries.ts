import { SECOND } from '../../../src/core/text/units.ts'
import type { Random } from '../../random.ts'

/** Something that the driver has entered beside his duties. Its text contains its number, by which it is recognised at the carrier. */
export type Entry = {
  kind: string
  number: number
  at: number
  /** `unknown`: the app ended before it answered, and may have stored it or not. */
  outcome: 'unknown' | 'stored' | 'refused'
  /** The stop of a delivery, or the past day to which the entry belongs. */
  place?: number
}

/** A driver with his papers, on stepped time or in a browser. */
export type Clerk = {
  /** The functions of the driver's own phone. Without it, those of the app that was started last. */
  hands?: () => Promise<Hands>
  random: Random
  entries: Entry[]
  passes(ms: number): Promise<void>
  isAppDead(): boolean
  /** Called before the app gets an entry, and again when the app has answered. */
  notes(entry: Entry): unknown
}

/**
 * The driver enters something. `store` hands it to the app, and answers whether the app has taken it; undefined if nobody knows. The driver
 * waits for a minute at most, and does `meanwhile`.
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

/**
 * The queues in which something still waits. Left out: a working day, which waits until it ends, and the log and the engine's records,
 * which have tests of their own.
 */
export async function unsentWork(hands = lastHands): Promise<string[]> {
  const { countUnsent, db } = await hands()
  const unsent = Object.entries(await countUnsent())
  const waiting = unsent.filter(
    ([table, count]) => count > 0 && !['elog', 'periodic', 'clockdaylog'].includes(table),
  )
  const tickets = await db.read('SELECT 1 FROM tickets')
  return [...waiting.map(([table, count]) => `${table} ${count}`), ...tickets.map(() => 'a ticket')]
}
