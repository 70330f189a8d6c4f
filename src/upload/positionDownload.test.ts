/*
 * Checks how positions come back from the carrier, both as a whole track fetched backwards in
 * parts and as one day's text written to a file. For the track, a simulated server answers from a
 * list and notes each time it was asked for, so the tests can compare what was stored with how
 * often the phone asked. That list must run from the latest position to the oldest, because the
 * server cuts each part from its front.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { RESTORE_GPS_FROM_SERVER } from '../core/commands.ts'
import { busy } from '../core/screen/prompts/busy.ts'
import { HOUR, MINUTE } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { formatDate } from '../core/time/dateTexts.ts'
import { gpsList } from '../records/route/gpsList.ts'
import { restoreGPSDayFromServer, restoreGPSFromServer } from './positionDownload.ts'

/** A latitude south of North America. The phone doesn't store such positions. */
const AT_SEA = 10
const accepted = { RESULT: 'SUCCESS', KEYSTATUS: 'PASS' }

const line = (time: number, lat: number) =>
  [formatDate(time, 'YYYY-MM-DD HH:mm:ss'), lat, -94.5, 20, 90].join(',')

type Point = { time: number; lat: number }

/** The carrier sends `size` positions at a time, the latest first. `asked` lists the times from which it was asked to go back. */
async function dayWithTrack(length: number, pointOf: (index: number) => Point, size: number) {
  const day = await simulatedDay()
  const track = Array.from({ length }, (_, index) => pointOf(index))
  await db.write('DELETE FROM gpslog')
  const asked: number[] = []
  day.phone.http.server = async (_url, body) => {
    const { FUNC, MIN_GPS_TIME } = body as { FUNC: number; MIN_GPS_TIME: number }
    if (FUNC !== RESTORE_GPS_FROM_SERVER) return undefined
    asked.push(MIN_GPS_TIME)
    // Strictly older, so the position from which the phone goes on isn't sent twice.
    const older = track.filter(({ time }) => time < MIN_GPS_TIME)
    const sent = older.slice(0, size).map(({ time, lat }) => line(time, lat))
    // The line behind the blank one must not be read. Its time 0 would become the oldest of the
    // reply, and the next request would skip the rest of the track.
    const GPS = `${sent.join('\r')}\r\r${line(0, 37)}`
    // The count includes the positions in this very reply, which is why the phone may stop at 100
    // or fewer.
    return JSON.stringify({ ...accepted, GPS, GPS_RECS_REMAINING: older.length })
  }
  return { ...day, asked }
}

test('the whole way comes back, in as many parts as the server makes of it', async () => {
  // The three requests find 250, 160 and 70 positions left. The first two bring 90 each, and the
  // third brings the last 70 and ends the loop, as 70 isn't above 100. Were the colleague's row
  // taken for the driver's oldest, the phone would ask from 100 days back and get nothing.
  const hourly = (index: number) => ({ time: todayMidnight() - index * HOUR, lat: 37 })
  const { asked } = await dayWithTrack(250, hourly, 90)
  // A colleague who rode along has an older track on this phone.
  await db.write('INSERT INTO gpslog (timestamp, lat, lon, peopleid) VALUES (?, 37, -94, 1)', [
    String(dayDelta(todayMidnight(), -100)),
  ])
  await restoreGPSFromServer()
  const stored = await db.read('SELECT * FROM gpslog WHERE peopleid = ? AND src = ?', [getPeopleID(), 'R'])
  expect([stored.length, asked.length, busy.isShown]).toEqual([250, 3, false])
  expect(gpsList.points.length).toBeGreaterThan(200)
})

test('positions that the track refuses are asked for once, and hide none before them', async () => {
  // The first part is all at sea and stores nothing, yet the next request must start from its
  // oldest time. The second part brings the 150 storable positions. As 150 is still above 100, a
  // third request follows, which gets none and ends the loop.
  const fromSea = (index: number) => ({
    time: todayMidnight() - index * 2 * MINUTE,
    lat: index < 150 ? AT_SEA : 37,
  })
  const { asked } = await dayWithTrack(300, fromSea, 150)
  await restoreGPSFromServer()
  expect(new Set(asked).size).toBe(asked.length)
  expect(await db.read("SELECT * FROM gpslog WHERE src = 'R'")).toHaveLength(150)
})

test("a past day's positions lie in the file of the person asked for, until the server has others", async () => {
  const { phone } = await simulatedDay()
  const day = dayDelta(todayMidnight(), -20)
  const file = `storage/hosbackupdata/gpspts-oneday-77-${formatDate(day, 'YYYYMMDD')}.txt` as const
  // The server's function reads this variable at each request, so emptying it later changes the
  // second answer. That blank answer must not overwrite the file.
  let GPSRECS = '6,41,90,2,37.1,-94.5,77,20,A,1,5\r'
  phone.http.server = async () => JSON.stringify({ ...accepted, GPSRECS })
  await restoreGPSDayFromServer(day, 77)
  const sent = GPSRECS
  GPSRECS = ''
  await restoreGPSDayFromServer(day, 77)
  expect(await phone.files.readText(file)).toMatchObject({ value: sent })
})
