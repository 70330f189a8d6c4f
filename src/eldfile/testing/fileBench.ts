import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { HOUR, SECOND } from '../../core/text/units.ts'
import { dayDelta, dayLength, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { medianTime } from '../../hos/testing/bench.ts'
import { toldLog } from '../../hos/testing/sampleLog.ts'
import { convert } from '../convert.ts'
import { daysOf, load } from '../load/load.ts'

const RECORDS = 20_000
const range = { firstDay: dayDelta(todayMidnight(), -7), lastDay: todayMidnight() }

/** Median times in ms, each on a phone of its own. */
export async function timeOfFile(): Promise<number> {
  await writeRecords()
  return medianTime(async () => {
    const data = await load(range)
    if (!data) throw new Error('Nothing was loaded')
    const events = convert(data, Date.now()).hosBlob.split('\r').length
    if (events < 8 * 24) throw new Error(`The file has only ${events} lines`)
  })
}

export async function timeOfRows(): Promise<number> {
  await writeRecords()
  return medianTime(async () => {
    const rows = await db.read('SELECT * FROM periodic WHERE transtime >= ?', [range.firstDay])
    if (rows.length < RECORDS) throw new Error(`Only ${rows.length} records were read`)
    await db.read('SELECT * FROM elog WHERE logdate >= ?', [range.firstDay])
  })
}

/** Many short duties a day, and a record every half a minute. */
async function writeRecords(): Promise<void> {
  const stops = Array(12).fill('on 0:15, drive 0:45').join(', ')
  const rows = daysOf(range).flatMap((day) =>
    toldLog(day, `off 6, ${stops}, off ${dayLength(day) / HOUR - 18}`).map(({ rowid: _, ...row }) => row),
  )
  await changeDay(range.firstDay, (old) => ({ ...NO_CHANGE, deletes: old, inserts: rows }), {
    mayCutDriving: 'copy of the server',
    lastDay: range.lastDay,
    evenCertified: true,
  })
  const apart = Math.floor((Date.now() - range.firstDay) / RECORDS)
  await db.write(
    `WITH RECURSIVE records(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM records WHERE n < ${RECORDS - 1})
     INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, firmware, vin, uploaded, pluginmfg, iosixstr)
     SELECT ?1, 118, ?2 + n * ?3, ?2 + n * ?3, ?2 + n * ?3, '412', '1XKYDP9X1KJ253118', 1, 10,
       '1250,88,' || (500000 + n) || '.5,5120.55,37.08,-94.51,87,90,9,310,0.9,1781092805,' || n || ',1'
     FROM records`,
    [getPeopleID(), range.firstDay, apart],
  )
  // The sign-in must have done its work, or that would be measured, too.
  await wait(5 * SECOND)
}
