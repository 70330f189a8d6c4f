/*
 * Runs one statement on a fresh phone and checks whether `checkForDataToUpload` then finds
 * something to send.
 */
import { expect, test } from 'vitest'
import { emptyPhone } from '../../sim/phone/emptyPhone.ts'
import '../../sim/queues.ts'
import { db } from '../config/db.ts'
import { checkForDataToUpload } from './dataToUpload.ts'

// Driver -1 is signed in, so the row of 452 doesn't count. NULL and an empty `clockout` both fail
// the query's `<>` test, and the dropped table reads as empty.
test.each([
  { sql: 'INSERT INTO clocklog (clockout) VALUES (5)', waits: true },
  { sql: 'INSERT INTO clockdaylog (clockout, peopleid) VALUES (5, -1)', waits: true },
  { sql: 'INSERT INTO gpslog (timestamp) VALUES (5)', waits: true },
  { sql: 'INSERT INTO signature (timesigned, peopleid) VALUES (5, -1)', waits: true },
  { sql: "INSERT INTO clocklog (clockout) VALUES (NULL), ('')", waits: false },
  { sql: 'INSERT INTO clockdaylog (clockout, peopleid) VALUES (5, 452)', waits: false },
  { sql: 'DROP TABLE signature', waits: false },
])('after $sql something waits: $waits', async ({ sql, waits }) => {
  await emptyPhone(-1)
  await db.write(sql)
  expect(await checkForDataToUpload()).toBe(waits)
})
