import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { usePhone } from '../../platform/phone.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { setLocationError } from './locationError.ts'

let time: SteppedTime

beforeEach(async () => {
  time = steppedTime('2026-06-10T08:00')
  usePhone(simulatedPhone())
  await openKVDDatabase()
  await createTables()
  resetRecords()
  malfunctions.startReportingEldEvents = true
})

const reported = async () => (await db.read('SELECT 1 FROM eventlog')).length

/** The truck drives on without a position, which comes back at the end. */
async function driveBlind(minutes: number, km: number) {
  setLocationError(true)
  dashboard.rawOdometer = (dashboard.rawOdometer ?? 0) + km
  for (let minute = 0; minute <= minutes; minute++) {
    setLocationError(true)
    await time.passes(MINUTE)
  }
  setLocationError(false)
}

test.each([
  { what: 'an hour in pieces, over more than 8 km each', start: 1000, km: 9, reports: [0, 1, 1] },
  { what: 'as long on a parking lot', start: 1000, km: 8, reports: [0, 0, 0] },
  { what: 'as long without an odometer', start: 0, km: 0, reports: [0, 0, 0] },
])('a truck without a position for $what has a malfunction once a day', async ({ start, km, reports }) => {
  dashboard.rawOdometer = start
  for (const expected of reports) {
    await driveBlind(40, km)
    expect(await reported()).toBe(expected)
  }
})

test('a clock that is set back while the truck has no position takes no lost time back', async () => {
  dashboard.rawOdometer = 1000
  await driveBlind(40, 9)
  setLocationError(true)
  dashboard.rawOdometer += 9
  setLocationError(true)
  time.sleeps(-3 * HOUR)
  setLocationError(false)
  await driveBlind(40, 9)
  expect(await reported()).toBe(1)
})
