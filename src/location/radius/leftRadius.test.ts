/*
 * A driver's distance from his terminal is raised step by step, and the rows that mark leaving the
 * radius are counted in his log. The count is for the day on the stepped clock, so moving the
 * clock moves the test to another day's log. The positions build on each other: a row written by
 * one is still there for the next.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { setConfigID } from '../../config/settings.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { carrier as company } from '../../records/carrier/carrier.ts'
import { LEFT_RADIUS } from '../../records/log/elogRow.ts'
import { noteLeftRadius } from './leftRadius.ts'

test('a short-haul driver leaves the radius around his terminal once a day', async () => {
  const time = steppedTime('2026-05-04T08:00')
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  const today = todayMidnight()
  const duty = newRow({ status: 3, starttime: today, endtime: Date.now() })
  await changeDay(today, () => ({ ...NO_CHANGE, inserts: [duty] }))

  const timesLeft = async (milesNorth: number) => {
    // One degree of latitude is taken as 69.09 miles, so 172 miles north of 37 is about 39.49. The
    // longitude is the terminal's, which leaves the north as the whole distance.
    const lat = 37 + milesNorth / 69.09
    await noteLeftRadius({ at: Date.now(), lat, lon: -94, accuracyMeters: 6 })
    // The day is asked for anew here, while `today` above keeps the first day.
    const rows = await readDay(todayMidnight())
    return rows.filter(({ status }) => status === LEFT_RADIUS).length
  }
  setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
  // No terminal is known yet, so even 200 miles leave no row.
  expect(await timesLeft(200)).toBe(0)
  Object.assign(company, { TerminalLat: 37, TerminalLon: -94 })
  // The edge lies between 172 and 173 miles. At 300 he is still outside, and the row already there
  // stays the only one.
  expect([await timesLeft(172), await timesLeft(173), await timesLeft(300)]).toEqual([0, 1, 1])
  // It waits for no upload of its own.
  expect((await readDay(today)).find(({ status }) => status === LEFT_RADIUS)?.uploaded).toBe(1)
  time.sleeps(DAY_UNIX)
  // The clock runs a day ahead for a while.
  time.sleeps(DAY_UNIX)
  expect(await timesLeft(200)).toBe(1)
  // Back by one day, he is on a day without a row. Inside the radius it stays so, and outside it
  // gets its own, although a later day has one already.
  time.sleeps(-DAY_UNIX)
  expect([await timesLeft(100), await timesLeft(200)]).toEqual([0, 1])
})
