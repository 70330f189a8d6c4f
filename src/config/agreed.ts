// What the driver's phone and his carrier last agreed on: the carrier's word as this phone last knew it. Beside it, either can
// tell what each has changed since (`core/changes.ts`). Where none is known, the phone is new, or the app was updated.

import { fromJson } from '../core/values.ts'
import type { Statement } from '../platform/storage/database.ts'
import { db } from './db.ts'
import { getPeopleID } from './signIn.ts'

/** A log day's rows, the present vehicle, a day's summary. */
export type Shared = 'log' | 'vehicle' | 'summary'

/** `day` is 0 for what belongs to none. */
export async function readAgreed<Thing>(what: Shared, day = 0): Promise<Thing | undefined> {
  const [copy] = await readAgreedFrom<Thing>(what, day, day)
  return copy
}

/** Those of several days, oldest first. */
export async function readAgreedFrom<Thing>(what: Shared, day: number, lastDay: number): Promise<Thing[]> {
  const sql = 'SELECT copy FROM agreed WHERE peopleid = ? AND what = ? AND day BETWEEN ? AND ? ORDER BY day'
  const rows = await db.read<{ copy: string }>(sql, [getPeopleID(), what, day, lastDay])
  return rows.map(({ copy }) => fromJson(copy) as Thing)
}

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
