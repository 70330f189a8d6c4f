/*
 * Checks what follows from the age of the last full upload: the gauge's number and colour, and the
 * events written to the log. The tests set `uploads.lastFullUpload` back by some days or hours and
 * then call the gauge or `updatePendingUpload`.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { db } from '../config/db.ts'
import { setConfigID } from '../config/settings.ts'
import { HOUR } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { uploads } from '../records/carrier/uploads.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { updatePendingUpload, uploadGauge } from './uploadGauge.ts'

beforeEach(async () => {
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
})

// Yellow runs from 4 to 7 days, red starts at 8, and the number stops at 14.
test.each([
  [0, 0, '#4a89ec'],
  [3, 3, '#4a89ec'],
  [7, 7, '#f5e14c'],
  [8, 8, '#e9573f'],
  [20, 14, '#e9573f'],
])('%i days without the whole log show as %i', (days, daysRemaining, color) => {
  uploads.lastFullUpload = Date.now() - days * 24 * HOUR
  expect(uploadGauge()).toEqual({ daysRemaining, daysRemainBackgroundColor: color })
})

// With a period of 24 hours, code 4 needs more than 24 and code S more than 72. Zero hours leaves
// `lastFullUpload` at 0, for which nothing is reported.
test.each([
  [0, []],
  [23, []],
  [26, ['4']],
  [73, ['4', 'S']],
])('after %i hours without the whole log it owns up to %j, once', async (hours, codes) => {
  setConfigID('SERVER_STATUS_CHECK', 24 * HOUR)
  malfunctions.startReportingEldEvents = true
  const waits = 'INSERT INTO elog (peopleid, logdate, uploaded) VALUES (50211, ?, 0)'
  // Without an unsent day, `updatePendingUpload` would set `lastFullUpload` to now and nothing
  // would be old.
  await db.write(waits, [dayDelta(todayMidnight(), -1)])
  uploads.lastFullUpload = hours && Date.now() - hours * HOUR
  await updatePendingUpload()
  await updatePendingUpload()
  const noted = await db.read<{ eventcode: string }>('SELECT eventcode FROM eventlog ORDER BY eventcode')
  expect(noted.map(({ eventcode }) => eventcode)).toEqual(codes)
  // Polled, because the events are saved without being awaited.
  await expect.poll(() => db.read('SELECT 1 FROM seqevent')).toHaveLength(codes.length)
})
