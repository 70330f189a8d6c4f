/*
 * Measures how long the heavy jobs on stored history hold up the screen, on a database filled with
 * half a year of records. `holds` stores the rows, sets the shared state that the jobs read and
 * runs the entries of `LOOPS` one after another. They share one database, so their order counts: a
 * later entry finds what the earlier ones have changed. Several entries check their result and
 * throw, so that a job that found nothing to do doesn't pass for a fast one.
 */
import { db } from '../../config/db.ts'
import { setConfigID } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { holdOf } from '../../core/testing/holdOf.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { convert } from '../../eldfile/convert.ts'
import { load } from '../../eldfile/load/load.ts'
import type { Stored } from '../../engine/engineRows.ts'
import { parseRecord } from '../../engine/iosix/history/historyRecord.ts'
import { storeRecord } from '../../engine/iosix/history/store.ts'
import { periodicLine } from '../../engine/testing/wire.ts'
import { fixLeapYear } from '../../engine/upkeep/leapDay.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { processRelativeTimeStamps } from '../../engine/upkeep/relativeTimes.ts'
import { mergePeriodicToGPS } from '../../engine/upkeep/trackGaps.ts'
import { checkCanadianPowerMalfunction } from '../../recording/unidentified/canadianChecks.ts'
import { getUnassignedDrivingFromLocal } from '../../recording/unidentified/unidentifiedDriving.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { uploadPeriodicRecords } from '../../upload/engine/periodic.ts'

const TRUCK = 118
/**
 * One for each minute of 183 days: 263,520 rows.
 */
const RECORDS = 183 * 1440
/**
 * Counts down from the bound number to 1: 3 gives 3, 2, 1. As n minutes are taken from now, the
 * oldest row comes first.
 */
const MINUTES = 'WITH RECURSIVE past(n) AS (SELECT ? UNION ALL SELECT n - 1 FROM past WHERE n > 1)'

const LOOPS: Record<string, () => Promise<unknown>> = {
  fixLeapYear,
  processRelativeTimeStamps,
  mergePeriodicToGPS,
  // A method's name isn't in scope in its own body, so the call inside reaches the imported
  // function and not this entry. It runs for 15 days, today included.
  async updateOdometerFromHistory() {
    for (let back = 0; back <= 14; back++) await updateOdometerFromHistory(dayDelta(todayMidnight(), -back))
  },
  checkCanadianPowerMalfunction,
  async getUnassignedDrivingFromLocal() {
    await getUnassignedDrivingFromLocal({ allData: true })
    // A stop in each of 183 × 24 = 4,392 hours gives about that many drives; 4,000 leaves some
    // room.
    if (unassignedDriving.drives.length < 4000) throw new Error('Half a year of driving was not found')
  },
  async 'the ELD file of eight days'() {
    const data = await load({ firstDay: dayDelta(todayMidnight(), -7), lastDay: todayMidnight() })
    if (!data || !convert(data, Date.now()).hosBlob) throw new Error('No file was made')
  },
  'the test for a twin, by its time': () => storeTwin(Math.floor(Date.now() / SECOND) - 3600, 'known'),
  // A record of an old device, without the satellite's time, is compared with every row.
  'the test for a twin, by its readings'() {
    // This stays set for the entries that run after this one.
    firmware.ioSixFwVersion = 200
    return storeTwin(1, 'stored')
  },
  async 'uploadPeriodicRecords, after two days without network'() {
    const since = Date.now() - 48 * HOUR
    // About 2,880 records, one for each minute of 48 hours, count as not sent again.
    await db.write('UPDATE periodic SET uploaded = 0, recordtime = transtime WHERE transtime > ?', [since])
    // The app may have sent some records just before.
    await uploadPeriodicRecords({ force: true })
    const left = await db.read('SELECT 1 FROM periodic WHERE uploaded = 0 AND transtime > ? LIMIT 100', [
      since,
    ])
    // The query stops at 100 rows, so up to 99 left behind still pass.
    if (left.length === 100) throw new Error('The records did not go up')
  },
}

/** For each loop: the longest time that it held the screen, and how long it ran. */
export async function holds() {
  await storeHalfAYear()
  // What the sign-in still does has waited until now, and would be measured with the first loop.
  await wait(5 * SECOND)
  tabletPair.assetID = TRUCK
  Object.assign(engineLink, { realTimeStamp: Date.now(), seqTimeStamp: 1 })
  Object.assign(build, buildOf({ canadaSpecific: 1 }))
  setConfigID('ENABLE_ENGINE_CONNECTION', 4)
  const holds = []
  for (const [name, loop] of Object.entries(LOOPS)) {
    const begin = performance.now()
    // The fields are evaluated in order, so `ms` is taken after the awaited `holdOf` and covers
    // its whole run.
    holds.push({ name, heldMs: await holdOf(loop), ms: performance.now() - begin })
  }
  return holds
}

async function storeTwin(seconds: number, expected: Stored): Promise<void> {
  const record = parseRecord(periodicLine(1, seconds))
  // A string from `parseRecord` is no record; it becomes the outcome and ends up in the error
  // text.
  const outcome = typeof record === 'string' ? record : await storeRecord(record)
  if (outcome !== expected) throw new Error(`The record is ${outcome}, not ${expected}`)
}

/** Half a year with a record each minute and a stop each hour. The track of two weeks lacks each sixth hour. */
async function storeHalfAYear(): Promise<void> {
  const now = roundLastMin(Date.now())
  await db.write(
    `${MINUTES} INSERT INTO periodic (peopleid, assetid, transtime, recordtime, firmware, uploaded, iosixstr)
     SELECT ?, ${TRUCK}, ${now} - n * ${MINUTE}, ${now}, '300', 1,
       '1250,' || iif(n % 60 < 10, 0, 88) || ',' || (500000 - n) || '.5,5120.55,37.08,-94.51,87,90,9,310,0.9,1781092805,417,1'
     FROM past`,
    [RECORDS, getPeopleID()],
  )
  // Of 20,160 minutes, those with n % 360 below 60 are left out, 3,360 in all, which leaves 16,800
  // rows. The first bound value is for `past`, the second for the SELECT.
  await db.write(
    `${MINUTES} INSERT INTO gpslog (peopleid, timestamp, lat, lon, src, accuracy, speed, bearing)
     SELECT ?, printf('%d', ${now} - n * ${MINUTE}), 37.08, -94.51, 'A', '6', '24', '90' FROM past WHERE n % 360 >= 60`,
    [14 * 1440, getPeopleID()],
  )
}
