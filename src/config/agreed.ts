// The copies that the driver's phone and his carrier last agreed on. Beside such a copy, the phone can tell what each side has changed
// since (`core/changes.ts`). There is none on a new phone, and none after an update from an app that kept no copies.

import { fromJson } from '../core/values.ts'
import type { Statement } from '../platform/storage/database.ts'
import { done, type Tried } from '../platform/tried.ts'
import { db } from './db.ts'
import { getPeopleID } from './signIn.ts'

/**
 * `log`: the rows of a log day as both have them.
 * `sent`: the rows of a log day that went up and have no answer yet. The carrier may have got them although its answer was lost.
 * `said`: what the driver has changed in a day's papers, until the carrier has it.
 * `overtaken`: the driver went on with another phone while a change of today's vehicle still waited on this one.
 */
export type Shared = 'log' | 'sent' | 'said' | 'overtaken'

/** For a copy that belongs to no day. */
export async function readAgreed<Thing>(what: Shared): Promise<Thing | undefined> {
  const read = await readAgreedFrom<Thing>(what, getPeopleID(), 0, 0)
  return read.ok ? read.value[0]?.copy : undefined
}

/** The copies of several days, oldest day first. Several of one day come in the order in which they were stored. */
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

/** Stores a copy if there is none, as after an update. For the transaction that first changes what the carrier has heard. */
export const agreeIfNew = (what: Shared, day: number, copy: unknown, driver: number): Statement => ({
  sql: `INSERT INTO agreed (peopleid, what, day, copy) SELECT ?1, ?2, ?3, ?4
    WHERE NOT EXISTS (SELECT 1 FROM agreed WHERE peopleid = ?1 AND what = ?2 AND day = ?3)`,
  values: [driver, what, day, JSON.stringify(copy)],
})

/** Replaces the copy; without a new one, nothing is agreed on any more. Belongs into the transaction that stores what the carrier says. */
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
