import { watch } from 'vue'
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { holdOf } from '../../../core/testing/holdOf.ts'
import { SECOND } from '../../../core/text/units.ts'
import { wait } from '../../../core/time/timers.ts'
import { backupWork } from '../backupWork.ts'
import { monthBefore } from '../monthFile.ts'
import { restoreMonth } from '../restoreMonth.ts'
import { writeMonth } from '../saveMonth.ts'

/** A month of driving day and night, with a record each minute. */
const RECORDS = 43_000

/**
 * For the first writing of a file, the hourly one, and its way back: how long each held the screen, and how long it
 * took.
 */
export async function timeOfMonth() {
  const month = monthBefore(Date.now(), 1)
  const apart = Math.floor((month.end - month.start) / RECORDS)
  await db.write(
    `WITH RECURSIVE records(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM records WHERE n < ${RECORDS - 1})
     INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, firmware, vin, uploaded, pluginmfg, iosixstr)
     SELECT ?1, 118, ?2 + n * ?3, ?2 + n * ?3, ?2 + n * ?3, '412', '1XKYDP9X1KJ253118', 1, 10,
       '1250,88,' || (500000 - n) || '.5,5120.55,37.08,-94.51,87,90,9,310,0.9,1781092805,' || n || ',1'
     FROM records`,
    [getPeopleID(), month.start, apart],
  )
  // What the sign-in still does would be measured, too.
  await wait(5 * SECOND)
  const shown = new Set<string>()
  const unwatch = watch(backupWork, ({ what, percent }) => shown.add(`${what} ${percent}`))
  const times = {
    'nothing at all': await timeOf(() => wait(3 * SECOND)),
    'written for the first time': await timeOf(() => writeMonth(month)),
    'written anew': await timeOf(() => writeMonth(month)),
    'read while nothing is missing': await timeOf(() => restoreMonth(month)),
    'read back': await timeOf(async () => {
      await db.write('DELETE FROM periodic')
      await restoreMonth(month)
    }),
  }
  unwatch()
  const [{ count }] = await db.read<{ count: number }>(
    'SELECT count(*) AS count FROM periodic WHERE transtime < ?',
    [month.end],
  )
  if (count !== RECORDS) throw new Error(`Only ${count} records came back`)
  if (shown.size < 5) throw new Error(`The driver saw only ${shown.size} steps of the progress`)
  return times
}

async function timeOf(work: () => Promise<void>): Promise<{ heldMs: number; ms: number }> {
  const begin = performance.now()
  const heldMs = await holdOf(work)
  return { heldMs, ms: performance.now() - begin }
}
