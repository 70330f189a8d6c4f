/*
 * Stores positions in the `gpslog` table of a simulated phone and checks which points
 * `getPtsForDate` makes of them, when it reads them anew, and whose track it returns. The clock is
 * set by the tests, because the age of the last reading and the refusal of later times both depend
 * on it. The last tests cover a table that can't be read, and the country at a given time.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { usePhone } from '../../platform/phone.ts'
import { gpsList, setGpsPoints } from '../../records/route/gpsList.ts'
import { getCountryForTime, getPtsForDate, readTrack } from './pointList.ts'

setHomeTimeZone(-6, false)
const TODAY = instantOf({ year: 2024, month: 6, day: 11 })
/**
 * Negative hours are yesterday: `at(-7)` is 17:00 of the day before.
 */
const at = (hour: number, minute = 0) => TODAY + hour * HOUR + minute * MINUTE

// `lastLoadGPS` is no record and outlives a test, but an empty list is read anew however recent
// the last reading was.
beforeEach(async () => {
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
})

/**
 * Writes the rows directly, so that the 90 seconds which `saveGisPt` demands between positions
 * don't thin them out.
 */
const store = (times: number[], { driver = 7, speed = '13.9', lat = 41.5 } = {}) =>
  db.writeAll(
    `INSERT INTO gpslog (timestamp, lat, lon, src, accuracy, speed, bearing, peopleid) VALUES (?, ?, -93.6, 'A', '9.7', ?, '0', ?)`,
    times.map((time) => [String(time), lat, speed, driver]),
  )

const clock = (times: number[]) => times.map((time) => (time - TODAY) / MINUTE)
const rebuilt = async () => clock((await getPtsForDate(TODAY, { force: true })).map(({ ts }) => ts))

// Of 8:02 and the millisecond after it, only the later one stays, as the last point of the track.
// The row of 13:00 is dropped because it is only noon, and both days begin with a point at
// midnight.
test('the track has a point every few minutes, and one where the truck stood at midnight', async () => {
  steppedTime('2024-06-11T12:00')
  expect(await rebuilt()).toEqual([])

  // Yesterday at 17:00, then three positions of this morning, one from the future, and another driver's.
  await store([at(-7), at(8), at(8, 2), at(8, 2) + 1, at(13)])
  await store([at(9)], { driver: 8 })
  expect(await rebuilt()).toEqual([-24 * 60, -7 * 60, 0, 8 * 60, 8 * 60 + 2 + 1 / MINUTE])
})

// 8:01 is too close to 8:00 and goes. 8:02 is just as close to its neighbour, but nearly three
// hours without a position follow it.
test('the track has the last point before a silence', async () => {
  steppedTime('2024-06-11T12:00')
  await store([at(8), at(8, 1), at(8, 2), at(11)])
  expect(await rebuilt()).toEqual([0, 8 * 60, 8 * 60 + 2, 11 * 60])
})

test('a point tells its country and whole miles an hour', async () => {
  steppedTime('2024-06-11T12:00')
  await store([at(8)], { lat: 52 })
  await store([at(9)], { speed: 'unknown' })
  const [, north, south] = await getPtsForDate(TODAY)
  // The stored text is cut to whole numbers first: 13.9 becomes 13 metres a second, which makes 29
  // miles an hour, where 13.9 would make 31.
  expect(north).toMatchObject({ country: 'CA', state: 'All', speed: 29, accuracy: 9 })
  expect(south).toMatchObject({ country: 'US', speed: 0 })
})

test('it is read again when it is old, and keeps what came in meanwhile', async () => {
  const time = steppedTime('2024-06-11T12:00')
  await store([at(8)])
  await getPtsForDate(TODAY)
  await store([at(9)])
  // Still midnight and 8:00: the list is fresh and not empty, so the new row isn't looked for.
  expect(await getPtsForDate(TODAY)).toHaveLength(2)

  time.sleeps(4 * HOUR)
  const reading = getPtsForDate(TODAY)
  // This point is in the list only, not in the table. The rebuild under way must append it,
  // because it is later than the last stored one, 9:00.
  const latest = { ...gpsList.points[0], ts: Date.now() }
  setGpsPoints([...gpsList.points, latest])
  expect((await reading).map(({ ts }) => ts)).toEqual([TODAY, at(8), at(9), latest.ts])
})

test('a truck whose track ends on a past day stands at the midnight after it', async () => {
  steppedTime('2024-06-11T12:00')
  await store([at(-7)])
  expect((await getPtsForDate(at(-24))).at(-1)).toMatchObject({ ts: TODAY, lat: 41.5, speed: 0 })
})

test("a driver who signs in while another's track is read gets his own", async () => {
  steppedTime('2024-06-11T12:00')
  await store([at(8)])
  await store([at(9)], { driver: 8 })
  // The reading for driver 7 finds another driver at its end and drops its result. The second call
  // waits for that, and then starts a reading for driver 8.
  void getPtsForDate(TODAY)
  setPeopleID(8)
  expect((await getPtsForDate(TODAY)).map(({ ts }) => ts)).toEqual([TODAY, at(9)])
})

test("a track that can't be read is not an empty one, also after another driver's could", async () => {
  expect(await readTrack(TODAY)).toEqual([])
  // `loadedFor` still names driver 7 after the failed reading, and by this `readTrack` tells a
  // failure from an empty track.
  setPeopleID(9)
  await db.write('DROP TABLE gpslog')
  expect(await readTrack(TODAY)).toBeUndefined()
})

test('a time has the point that the driver reached next', () => {
  const point = { lat: 41.5, lon: -93.6, speed: 0, accuracy: 5, bearing: 0, src: 'A', state: 'All' }
  setGpsPoints([
    { ...point, ts: at(8), country: 'US' },
    { ...point, ts: at(9), country: 'CA' },
  ])
  const asked = [at(7), at(8), at(8, 30), at(9), at(10)]
  // At 8:00 sharp the next point counts already, so the answer is CA and not US. The last point
  // counts for its own time, and outside the track there is no country.
  expect(asked.map(getCountryForTime)).toEqual(['None', 'CA', 'CA', 'CA', 'None'])
})
