/*
 * Saves positions through `saveGisPt` and `saveLatLon` and reads the `gpslog` table to see which
 * were kept and with what values. The cases lie at the very edges of the 90 seconds within which a
 * second position isn't needed, and around silences, before which the last position is stored
 * after all.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { setHomeTimeZone } from '../../core/time/clock.ts'
import { usePhone } from '../../platform/phone.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { GpslogRow } from '../../records/rows/places/gpslog.ts'
import { saveGisPt, saveLatLon, type TrackPosition } from './savePosition.ts'

// Each test begins at the same instant with the same driver. If `added` were left over from the
// test before, `saveGisPt` would take the first position for a near one and store nothing.
beforeEach(async () => {
  steppedTime('2024-06-11T12:00')
  setHomeTimeZone(-6, false)
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
})

const position = (given: Partial<TrackPosition> = {}): TrackPosition => ({
  at: Date.now(),
  lat: 41.5,
  lon: -93.6,
  source: 'A',
  accuracyMeters: 9.7,
  speedMetersPerSecond: 13.9,
  headingDegrees: 90,
  ...given,
})

const stored = () => db.read<GpslogRow>('SELECT * FROM gpslog ORDER BY timestamp')

test('a position is kept with the driver, his duty and his truck', async () => {
  Object.assign(routeData, { routeTractorID: 12 })
  // The position names no truck, so that of the route is stored. Its own duty goes before the
  // present one.
  await saveGisPt(position({ duty: 2 }))
  expect(await stored()).toEqual([
    {
      timestamp: String(Date.now()),
      lat: 41.5,
      lon: -93.6,
      src: 'A',
      timezone: 5,
      accuracy: '9.7',
      speed: '13.9',
      bearing: '90',
      currentduty: '2',
      peopleid: 7,
      assetid: 12,
    },
  ])
})

// The range searched includes its beginning but not its end. At 90 seconds after, it begins
// exactly at the first position and finds it; at 90 seconds before, it ends there and doesn't.
test.each([
  { what: '90 seconds after another', given: { at: 90 * SECOND }, kept: 1 },
  { what: 'a moment later', given: { at: 90 * SECOND + 1 }, kept: 2 },
  { what: '90 seconds before it', given: { at: -90 * SECOND }, kept: 2 },
  { what: 'less before it', given: { at: -90 * SECOND + 1 }, kept: 1 },
  { what: 'that is too inexact', given: { at: 0, accuracyMeters: 2000 }, kept: 1 },
  { what: 'in the sea', given: { at: 1000 * SECOND, lat: 0, lon: 0 }, kept: 1 },
])('a position $what: the track has $kept', async ({ given, kept }) => {
  const first = position()
  await saveGisPt(first)
  await saveGisPt(position({ ...given, at: first.at + given.at }))
  expect(await stored()).toHaveLength(kept)
})

test.each([60, 90])(
  'where the phone was before a silence is kept, also %i seconds after another position',
  async (last) => {
    const { at } = position()
    // With 60, the positions at 30 and 60 are only remembered. The one at 600 comes 540 seconds
    // after the last of them, so 60 is stored first. With 90, the table is asked, still finds the
    // position at 0, and 90 is stored in the same way.
    for (const seconds of [0, 30, last, 600]) await saveGisPt(position({ at: at + seconds * SECOND }))
    expect((await stored()).map(({ timestamp }) => (Number(timestamp) - at) / SECOND)).toEqual([0, last, 600])
  },
)

test('the position of a clock-out is kept in any case', async () => {
  await saveGisPt(position())
  await saveLatLon(position({ at: Date.now() + SECOND, source: 'O' }))
  // `saveLatLon` looks for a neighbour within a millisecond only, so one second is enough. It
  // stores a missing truck as null, while `saveGisPt` stores 0.
  expect((await stored()).map(({ src, assetid }) => [src, assetid])).toEqual([
    ['A', 0],
    ['O', null],
  ])
})
