import { expect, test } from 'vitest'
import '../../sim/queues.ts'
import { simulatedPhone } from '../../sim/phone/simulatedPhone.ts'
import { createTables } from '../config/database/schema.ts'
import { db, openKVDDatabase } from '../config/db.ts'
import { usePhone } from '../platform/phone.ts'
import { checkForDataToUpload } from './dataToUpload.ts'

test.each([
  { sql: 'INSERT INTO clocklog (clockout) VALUES (5)', waits: true },
  { sql: 'INSERT INTO clockdaylog (clockout, peopleid) VALUES (5, -1)', waits: true },
  { sql: 'INSERT INTO gpslog (timestamp) VALUES (5)', waits: true },
  { sql: 'INSERT INTO signature (timesigned, peopleid) VALUES (5, -1)', waits: true },
  { sql: "INSERT INTO clocklog (clockout) VALUES (NULL), ('')", waits: false },
  { sql: 'INSERT INTO clockdaylog (clockout, peopleid) VALUES (5, 452)', waits: false },
  { sql: 'DROP TABLE signature', waits: false },
])('after $sql something waits: $waits', async ({ sql, waits }) => {
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  await db.write(sql)
  expect(await checkForDataToUpload()).toBe(waits)
})
