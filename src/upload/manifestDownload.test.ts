/*
 * Runs getAllManifest against a simulated phone and looks at which version of a day ends up in
 * routeData.manifest: the carrier's line or what the phone holds. The tests first put entries or
 * corrections on the phone, then replace the server's answer, and only then start the download,
 * since it notes the state of each day before it asks. Truck numbers tell the versions apart: 41
 * is the carrier's and 43 the driver's.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { correct } from '../papers/declared.ts'
import { completeDay } from '../papers/saveRouteDetails.ts'
import { type Manifest, routeData } from '../records/route/routeData.ts'
import { getAllManifest } from './manifestDownload.ts'

/**
 * Gives exactly seventeen fields, so that fieldsOf takes the line as it is and needn't search for
 * the truck. An empty trailer field still counts as one.
 */
const line = (day: number, truck: number, plate = '') =>
  `${day},0,0,411000,411290,0,,${truck},${plate},61,50212,Ann Ruiz,BOL 7,3151,SRF3151,118,-1`

test('each day gets its manifest, and what the phone has not told yet stays', async () => {
  const { phone } = await simulatedDay()
  const [today, yesterday, edited, forgotten] = [0, -1, -2, -20].map((back) =>
    dayDelta(todayMidnight(), back),
  )
  await db.write('DELETE FROM routedetails')
  correct(forgotten, { truck: 43 })
  // Replacing the whole manifest leaves the corrected day `forgotten` without an entry, so its
  // truck 43 must come back through layWordsOver. Day 1000 is unchanged when the answer arrives
  // and has no line in it, so it goes.
  Object.assign(routeData, { manifest: { 1000: { RouteDay: 1000, RouteID: '' } as Manifest } })
  correct(edited, { truck: 43 })
  // Yesterday has two lines, of which the later one wins, and its plate loses the quotation mark.
  // The blank line yields no day. That leaves four days.
  const MANIFEST = [
    line(today, 41),
    line(yesterday, 41),
    line(yesterday, 42, '63B "1KT'),
    line(edited, 41),
    line(forgotten, 41),
    '',
  ]
  phone.http.server = async () =>
    JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', MANIFEST: MANIFEST.join('\r') })

  await getAllManifest()
  expect(Object.keys(routeData.manifest)).toHaveLength(4)
  expect(routeData.manifest[yesterday]).toMatchObject({ RouteTracktorID: 42, LicensePlate: '63B 1KT' })
  expect([edited, forgotten].map((day) => routeData.manifest[day].RouteTracktorID)).toEqual([43, 43])

  // A reply without MANIFEST ends the download before anything is replaced. If it counted as an
  // empty list, the days would be lost.
  phone.http.server = async () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS' })
  await getAllManifest()
  expect(Object.keys(routeData.manifest)).toHaveLength(4)
})

test('a day that the driver has completed to certify it keeps its truck until the carrier knows it', async () => {
  const { phone } = await simulatedDay()
  const yesterday = dayDelta(todayMidnight(), -1)
  void completeDay(yesterday, { truck: 43 })
  phone.http.server = async () =>
    JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', MANIFEST: line(yesterday, 41) })
  await getAllManifest()
  expect(routeData.manifest[yesterday].RouteTracktorID).toBe(43)
})

test('a day that the driver changes while the answer is on its way stays as he has changed it', async () => {
  const { phone } = await simulatedDay()
  await db.write('DELETE FROM routedetails')
  const yesterday = dayDelta(todayMidnight(), -1)
  Object.assign(routeData, {
    manifest: { [yesterday]: { RouteDay: yesterday, RouteTracktorID: 41 } as Manifest },
  })
  // The change is made in the same object that the phone held when it asked. The download notices
  // it only because it kept each day as JSON text: a kept reference would show 43 as well.
  phone.http.server = async () => {
    // The driver changes the truck while the answer is on its way, and the change is sent at once: nothing waits.
    routeData.manifest[yesterday].RouteTracktorID = 43
    return JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', MANIFEST: line(yesterday, 41) })
  }
  await getAllManifest()
  expect(routeData.manifest[yesterday].RouteTracktorID).toBe(43)
})

// With "501,502" and "BOL 7" the line has 18 parts. Between the first six and the last four, the
// search finds 41 at index 2, as 61 and 0 are numbers and the empty name after them isn't. The
// numeric plate 4471 doesn't pass for a truck, because the empty name stands where its third
// number should be.
test.each([
  { LteTrailerNumber: '501,502', RouteTrackingID: 'BOL 7' },
  { LteTrailerNumber: '', RouteTrackingID: '48213, 48214,48215' },
  { LteTrailerNumber: '501,502,503', RouteTrackingID: '7,8' },
])(
  'with trailers "$LteTrailerNumber" and documents "$RouteTrackingID" the day keeps its truck',
  async (entered) => {
    const { phone } = await simulatedDay()
    await db.write('DELETE FROM routedetails')
    const yesterday = dayDelta(todayMidnight(), -1)
    const { LteTrailerNumber, RouteTrackingID } = entered
    const MANIFEST = `${yesterday},0,0,411000,411290,0,${LteTrailerNumber},41,4471,61,0,,${RouteTrackingID},3151,SRF3151,1,-1`
    phone.http.server = async () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', MANIFEST })
    await getAllManifest()
    const rest = {
      RouteTracktorID: 41,
      LicensePlate: '4471',
      RouteID: '3151',
      TruckNumber: '1',
      AllowDriveUpdate: -1,
    }
    expect(routeData.manifest[yesterday]).toMatchObject({ ...entered, ...rest })
  },
)

test('a line that cannot be read leaves the day as the phone knows it', async () => {
  const { phone } = await simulatedDay()
  await db.write('DELETE FROM routedetails')
  const yesterday = dayDelta(todayMidnight(), -1)
  Object.assign(routeData, {
    manifest: { [yesterday]: { RouteDay: yesterday, RouteTracktorID: 41 } as Manifest },
  })
  // These 18 parts hold no truck with numeric ids behind it, so fieldsOf gives up. The day is
  // still read from the start of the line and kept; otherwise it would vanish, being unchanged
  // since the request.
  const MANIFEST = `${yesterday},0,0,0,0,0,501,502,,,,,,7,3151,SRF3151,1,-1`
  phone.http.server = async () => JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', MANIFEST })
  await getAllManifest()
  expect(routeData.manifest[yesterday]?.RouteTracktorID).toBe(41)
})
