/*
 * Checks what choosing a home time zone does with the log on the phone, starting from a signed-in
 * driver with one row of an hour in the CENTRAL zone.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../sim/carrier/driverPhone.ts'
import { db } from '../config/db.ts'
import { getCurrTimeZone, todayMidnight } from '../core/clock.ts'
import { HOUR } from '../core/units.ts'
import { changeDay, NO_CHANGE } from '../elog/changeDay.ts'
import { newRow } from '../elog/newRow.ts'
import { timezoneList } from '../records/timezoneList.ts'
import { useSelectedTimeZone } from './homeTimeZone.ts'

const [, , CENTRAL, , PACIFIC, ARIZONA] = timezoneList

async function driverWithARow() {
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  await useSelectedTimeZone(CENTRAL)
  const starttime = todayMidnight()
  const row = newRow({ status: 0, starttime, endtime: starttime + HOUR })
  await changeDay(starttime, () => ({ ...NO_CHANGE, inserts: [row] }))
  const held = async () => (await db.read('SELECT * FROM elog')).length
  return { carrier, held }
}

test('another home terminal gives up only what the server holds', async () => {
  const { carrier, held } = await driverWithARow()
  // The server can't take the row, so the phone keeps its sole copy although the zone changes.
  carrier.suffer({ kind: 'down' })
  await useSelectedTimeZone(PACIFIC)
  expect(await held()).toBe(1)

  // Without an argument the trouble ends. Now the row can be sent, and the next change of zone
  // clears it here.
  carrier.suffer()
  await useSelectedTimeZone(CENTRAL)
  expect(await held()).toBe(0)
})

test('the same home terminal keeps the log', async () => {
  const { held } = await driverWithARow()
  await useSelectedTimeZone(CENTRAL)
  expect(await held()).toBe(1)
})

test('Arizona stays seven hours west', async () => {
  await driverWithARow()
  await useSelectedTimeZone(ARIZONA)
  // Hours west of UTC, counted positive. Arizona has no summer time.
  expect(getCurrTimeZone()).toBe(7)
})
