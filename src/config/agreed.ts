// What the driver's phone and his carrier last agreed on: the carrier's word as this phone last knew it. Beside it, either can
// tell what each has changed since (`core/changes.ts`). Where none is known, the phone is new, or the app was updated.

import { fromJson } from '../core/values.ts'
import type { Statement } from '../platform/storage/database.ts'
import { done, type Tried } from '../platform/tried.ts'
import { db } from './db.ts'
import { getPeopleID } from './signIn.ts'

/**
 * A log day's rows, the present vehicle, and a past day's papers while the driver's word on them waits: as `left` when he has
 * gone to another phone meanwhile. Nobody has agreed yet on a log day as it was `sent` last, nor on a `word` on a past day's
 * papers, or on the present vehicle: the carrier may know it, and its answer be lost. The latter is `overtaken` where his word
 * has waited while he went on with another phone.
 */
export type Shared = 'log' | 'sent' | 'vehicle' | 'day' | 'left' | 'word' | 'overtaken'

/** What belongs to no day. */
export async function readAgreed<Thing>(what: Shared): Promise<Thing | undefined> {
  const copies = await readAllAgreed()
  return copies.find((told) => told.what === what)?.copy as Thing | undefined
}

/** All that belongs to no day, as it was stored. */
export async function readAllAgreed(): Promise<{ what: Shared; copy: unknown }[]> {
  const sql = 'SELECT what, copy FROM agreed WHERE peopleid = ? AND day = 0 ORDER BY rowid'
  const read = await db.tryRead<{ what: Shared; copy: string }>(sql, [getPeopleID()])
  return read.ok ? read.value.map(({ what, copy }) => ({ what, copy: fromJson(copy) })) : []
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

/** Beside what is known of the day already, and as the last. */
export const addAgreed = (what: Shared, day: number, copy: unknown, driver = getPeopleID()): Statement[] => {
  const values = [driver, what, day, JSON.stringify(copy)]
  return [
    { sql: 'DELETE FROM agreed WHERE peopleid = ? AND what = ? AND day = ? AND copy = ?', values },
    { sql: 'INSERT INTO agreed (peopleid, what, day, copy) VALUES (?, ?, ?, ?)', values },
  ]
}
