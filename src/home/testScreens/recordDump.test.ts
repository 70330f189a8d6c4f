import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { openRecordDump, readRecords } from './recordDump.ts'

const HISTORY = 'rowid, rectime, plugintype, vin, speed, odometer, dist, ignition, obdtime'

test('the dump holds what waits, and deletes what has been sent, when he says so', async () => {
  const { phone } = await simulatedDay()
  await db.write('DELETE FROM periodic')
  expect(await readRecords()).not.toContain(HISTORY)
  await db.write(
    `INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, iosixstr, vin, uploaded)
     VALUES (7, 41, 0, 0, ?, '1,2,3', '1XP', 0)`,
    [Date.now()],
  )
  await db.write('INSERT INTO hist (rectime, speed, odometer, obdtime) VALUES (?1, 0, 9, ?1)', [Date.now()])
  const lines = await readRecords()
  expect(lines).toContainEqual(expect.stringMatching(/^7, 41, .*, 06\/10\/2026 .*, 1,2,3, 1XP$/))
  expect(lines).toContain(HISTORY)

  const { clearSentRecords } = openRecordDump()
  const leftAfter = async (answer: string) => {
    phone.dialogs.answer(answer)
    await clearSentRecords()
    return (await db.read('SELECT 1 FROM periodic')).length
  }
  // The carrier lacks it, and the device has forgotten it.
  expect(await leftAfter('Delete')).toBe(1)
  await db.write('UPDATE periodic SET uploaded = 1')
  expect([await leftAfter('Cancel'), await leftAfter('Delete')]).toEqual([1, 0])
})
