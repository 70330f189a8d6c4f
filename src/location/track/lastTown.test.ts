/*
 * Checks that `findTown` keeps the town of the newest position even when the answers come in the
 * wrong order. The simulated server holds back the answer to the first question until the second
 * one has been answered and kept.
 */
import { expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { createTables } from '../../config/database/schema.ts'
import { openKVDDatabase } from '../../config/db.ts'
import { resetRecords } from '../../core/record.ts'
import { pending } from '../../platform/pending.ts'
import { usePhone } from '../../platform/phone.ts'
import { lastPosition, setLastPosition } from '../../records/route/lastPosition.ts'
import { findTown } from './lastTown.ts'

const named = (CITY: string, LAT: number, LON: number) =>
  JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', CITY, STATE: 'OK', LAT, LON, COUNTRY: 'US' })

test("a late answer about an earlier position doesn't become the driver's town", async () => {
  resetRecords()
  const phone = simulatedPhone()
  usePhone(phone)
  await openKVDDatabase()
  await createTables()
  expect(await findTown()).toBeUndefined()

  const late = pending<string>()
  phone.http.server = () => late.promise
  setLastPosition({ lat: 36.154, lon: -95.993 })
  const earlier = findTown()
  // Lets the first question reach the server that answers late. If the server were exchanged
  // sooner, that question could get the quick answer, too.
  await new Promise(setImmediate)
  phone.http.server = () => named('Claremore', 36.31, -95.61)
  setLastPosition({ lat: 36.3, lon: -95.6 })
  await findTown()
  // Question 1 is answered when question 2 is already kept: its caller still gets Tulsa, but
  // `lastPosition` stays at Claremore.
  late.settle(named('Tulsa', 36.154, -95.993))
  expect([(await earlier)?.city, lastPosition.city]).toEqual(['Tulsa', 'Claremore'])
})
