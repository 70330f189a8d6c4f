// What the driver's phone and his carrier last agreed on: the carrier's word as this phone last knew it. Beside it, either can
// tell what each has changed since (`core/changes.ts`). Where none is known, the phone is new, or the app was updated.

import { fromJson } from '../core/values.ts'
import type { Statement } from '../platform/storage/database.ts'
import { done, type Tried } from '../platform/tried.ts'
import { db } from './db.ts'
import { getPeopleID } from './signIn.ts'

/**
 * A log day's rows, and as it was `sent` last: the carrier may know that, and its answer be lost. What the driver has `said` of a day's papers,
 * until the carrier has it; and that he went on with another phone while his word on the present vehicle waited here (`overtaken`).
 */
export type Shared = 'log' | 'sent' | 'said' | 'overtaken'

/** What belongs to no day. */
export async function readAgreed<Thing>(what: Shared): Promise<Thing | undefined> {
  const read = await readAgreedFrom<Thing>(what, getPeopleID(), 0, 0)
  return read.ok ? read.value[0]?.copy : undefined
}

/** Those of several days, oldest first; of one day as they were stored. */
export async function readAgreedFrom<Thing>(
  what: Shared,
  driver: number,
  day: number,
  lastDay: number,
): Promise<Tried<{ day: number; copy: Thing }[], 'failed'>> {
  const sql =
    'SELECT day, copy FROM agreed WHERE peopleid = ? AND what = ? AND day BETWEEN ? AND ? ORDER BY day, rowid'
  const read = await db.tryRead<{ day: number; copy: string }>(sql, [driver, what, day, lastDay])
  if (!read.ok) return read
  return done(read.value.map(({ day, copy }) => ({ day, copy: fromJson(copy) as Thing })))
}

/** For the transaction that first changes what the carrier has heard: an earlier version of the app may have kept no copy. */
export const agreeIfNew = (what: Shared, day: number, copy: unknown, driver: number): Statement => ({
  sql: `INSERT INTO agreed (peopleid, what, day, copy) SELECT ?1, ?2, ?3, ?4
    WHERE NOT EXISTS (SELECT 1 FROM agreed WHERE peopleid = ?1 AND what = ?2 AND day = ?3)`,
  values: [driver, what, day, JSON.stringify(copy)],
})

/** For the transaction that takes the carrier's word in. Without a copy, nothing is agreed on any more. */
export const agreeOn = (what: Shared, day: number, copy?: unknown, driver = getPeopleID()): Statement[] => [
  {
    sql: 'DELETE FROM agreed WHERE peopleid = ? AND what = ? AND day = ?',
    values: [driver, what, day],
  },
  ...(copy === undefined
    ? []
    : [
        {
          sql: 'INSERT INTO agreed (peopleid, what, day, copy) VALUES (?, ?, ?, ?)',
          values: [driver, what, day, JSON.stringify(copy)],
        },
      ]),
]
