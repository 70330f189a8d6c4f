/*
 * Checks that a driver's positions survive the loss of the database, on a simulated phone with a
 * simulated carrier. Most tests store positions, write them to backup files, empty the table and
 * compare what comes back. The order of calls matters: `saveTrack()` without a day answers
 * `failed` until `restoreTrack` has finished for the signed-in driver, so tests that need the
 * rolling backup call `restoreTrack` first, even with nothing to restore. The last two tests check
 * only the reading of file texts and names.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, instantOf, todayMidnight } from '../../core/time/clock.ts'
import { phone } from '../../platform/phone.ts'
import { refused } from '../../platform/tried.ts'
import { appState } from '../../records/app/appState.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import type { GpslogRow } from '../../records/rows/places/gpslog.ts'
import { backupPath, getBackupFileList } from '../folder/backupFolder.ts'
import { bringTrackOf, completeDayFiles, thinned } from './dayFiles.ts'
import { dayFile, firstDayOf, readPositions } from './positionFile.ts'
import { restoreTrack } from './restoreTrack.ts'
import { saveTrack } from './saveTrack.ts'

const carrier = openCarrier()

beforeEach(async () => {
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  steppedTime('2026-06-20T12:00')
})

async function drive(...times: number[]) {
  const rows = times.map((at) => [String(at), getPeopleID()])
  await db.writeAll(
    `INSERT INTO gpslog (timestamp, lat, lon, src, timezone, accuracy, speed, bearing, currentduty, peopleid, assetid)
     VALUES (?, 37.08, -94.51, 'A', 5, '6', '24', '90', '2', ?, 118)`,
    rows,
  )
}

const stored = () => db.read<GpslogRow>('SELECT * FROM gpslog ORDER BY timestamp')
const loseDatabase = () => db.write('DELETE FROM gpslog')
/**
 * Each line ends with a newline, so the split gives one piece too many. If the file can't be read,
 * the reason comes back and shows up in the failed comparison.
 */
const linesOf = async (name: string) => {
  const read = await phone.files.readText(backupPath(name))
  return read.ok ? read.value.split('\n').length - 1 : read.why
}

test('the track comes back as it was, up to its last position', async () => {
  await restoreTrack()
  const start = dayDelta(Date.now(), -3)
  // The last block is a short one, and two positions share the moment before it.
  const minutes = Array.from({ length: 512 }, (_, minute) => start + minute * MINUTE)
  // Makes 513 rows. Sorted by time and rowid, the first block of 500 ends with the first row of
  // minute 499, and its twin opens the second block of 13. Going on behind the time alone would
  // lose the twin.
  await drive(...minutes, minutes[499])
  const before = await stored()
  expect(await saveTrack()).toBe('saved')

  await loseDatabase()
  await restoreTrack()
  const withoutPlace = (rows: GpslogRow[]) => rows.map((row) => ({ ...row, rowid: 0 }))
  expect(withoutPlace(await stored())).toEqual(withoutPlace(before))
  expect(gpsList.points.length).toBeGreaterThan(100)
  // A second restore finds each position already stored and must add none.
  await restoreTrack()
  expect(await stored()).toHaveLength(before.length)
})

test('a day that the driver looks at before the track is back keeps nothing of it away', async () => {
  await restoreTrack()
  const day = dayDelta(todayMidnight(), -2)
  const times = [day, day + MINUTE, day + 4 * MINUTE, dayDelta(day, 1), todayMidnight()]
  await drive(...times)
  await saveTrack(day)
  await saveTrack()
  await loseDatabase()
  // Brings back only two of the day's three positions, as the one a minute after midnight is too
  // close to the first. The full restore must fill that gap without doubling the other two.
  await bringTrackOf(day)

  // A colleague's has been read in this run.
  signIn(carrier.driver('Renee'))
  await restoreTrack()
  // The colleague's restore has left `reload.isDone` at true. Dale's restore must set it back and,
  // as its insert fails, leave it at false. So the save below is refused although writing works
  // again, and the file keeps the only full copy.
  const write = vi.spyOn(db, 'write').mockResolvedValue(refused('failed'))
  signIn(carrier.driver('Dale'))
  await restoreTrack()
  write.mockRestore()
  expect(await saveTrack()).toBe('failed')
  await restoreTrack()
  expect((await stored()).map(({ timestamp }) => Number(timestamp))).toEqual(times)
})

test('what came in since the loss replaces no backup that has not been read', async () => {
  await restoreTrack()
  await drive(Date.now() - 50 * MINUTE, Date.now() - 40 * MINUTE)
  await saveTrack()
  await loseDatabase()
  resetRecords()
  signIn(carrier.driver('Dale'))
  appState.safeMode = true
  await drive(Date.now() - MINUTE)
  await restoreTrack()
  // In safe mode the restore ends before it reads the file, so this save must not replace the two
  // old positions with the single new one. Together they make the three rows expected below.
  await saveTrack()

  appState.safeMode = false
  await restoreTrack()
  expect(await stored()).toHaveLength(3)
})

test("another driver's backup is neither read nor removed, an old one of one's own goes", async () => {
  const me = getPeopleID()
  // All three files hold this line of the other driver. The table therefore stays empty even
  // though the recent file with the driver's own number is read.
  const line = `6,118,90,2,37.08,-94.51,${me}1,24,A,${Date.now() - MINUTE},5\n`
  await phone.files.write(backupPath(`gpspts-${me}1-20260601.txt`), line)
  await phone.files.write(backupPath(`gpspts-${me}-20250601.txt`), line)
  await phone.files.write(backupPath(`gpspts-${me}-20260601.txt`), line)
  await restoreTrack()
  expect(await stored()).toEqual([])
  expect(await getBackupFileList('gpspts-')).toEqual([
    `gpspts-${me}1-20260601.txt`,
    `gpspts-${me}-20260601.txt`,
  ])
})

test('a day with few positions has them all in its file; one with none gets its file from the carrier', async () => {
  const [yesterday, dayBefore] = [-1, -2].map((back) => dayDelta(todayMidnight(), back))
  await drive(yesterday, yesterday + MINUTE, todayMidnight())
  const sent = '6,41,90,2,37.1,-94.5,77,20,A,1,5\r'
  const asked: unknown[] = []
  const { http } = phone as unknown as Awaited<ReturnType<typeof driverPhone>>
  http.server = async (_url, body) => {
    asked.push((body as { START_GPS_TIME: number }).START_GPS_TIME)
    return JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', GPSRECS: sent })
  }
  expect(await completeDayFiles(2)).toBe(2)
  expect(asked).toEqual([dayBefore])
  // Both positions are there although they are only a minute apart: thinning happens on reading,
  // not on writing. Today's midnight belongs to the next day's file.
  expect(await linesOf(dayFile(getPeopleID(), yesterday))).toBe(2)
  expect(await phone.files.readText(backupPath(dayFile(getPeopleID(), dayBefore)))).toMatchObject({
    value: sent,
  })
  expect(await completeDayFiles(2)).toBe(0)
})

test('a past day that the driver looks at gets its track from its file', async () => {
  const day = dayDelta(todayMidnight(), -10)
  await drive(day, day + 3 * MINUTE, day + 6 * MINUTE)
  await saveTrack(day)
  await loseDatabase()
  await drive(Date.now() - MINUTE)
  await bringTrackOf(day)
  expect((await stored()).map(({ src }) => src)).toEqual(['F', 'F', 'F', 'A'])
  expect(gpsList.points.some(({ ts }) => ts === day + 3 * MINUTE)).toBe(true)
})

test("the server's text of a day is read as the app's own, one position every two minutes", () => {
  const line = (at: number) => `6,41,90,2,37.1,-94.5,77,20,A,${at},5`
  const at = instantOf({ year: 2026, month: 6, day: 1 })
  const lines = [0, 1, 2, 3, 600].map((minute) => line(at + minute * MINUTE))
  for (const end of ['\r', '\n', '\r\n']) {
    const text = `${lines.join(end)}${end}null,null${end}6,41,90,2,null,-94.5,77,20,A,${at},5${end}`
    // Minutes 1 and 2 are within two minutes of minute 0, and minute 600 lies after the given now
    // of minute 60. The two lines with `null` have too few fields or no latitude.
    const read = thinned(readPositions(text), at + 60 * MINUTE)
    expect(read.map(({ timestamp }) => (Number(timestamp) - at) / MINUTE)).toEqual([0, 3])
  }
})

// The owner must match as a whole number, not as a prefix. The last name fits the pattern, but
// month 99 gives no date.
test.each([
  { name: 'gpspts-12-20240301.txt', person: 12, isOwn: true },
  { name: 'gpspts-123-20240301.txt', person: 12, isOwn: false },
  { name: 'gpspts-oneday-12-20240301.txt', person: 12, isOwn: false },
  { name: 'gpspts-12-20249901.txt', person: 12, isOwn: false },
])('$name is a rolling backup of $person: $isOwn', ({ name, person, isOwn }) => {
  const day = instantOf({ year: 2024, month: 3, day: 1 })
  expect(firstDayOf(name, person)).toBe(isOwn ? day : undefined)
})
