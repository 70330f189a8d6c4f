/*
 * Checks which past log days count as overdue and when a certified day opens again, on a simulated
 * phone with its own tables. The clock, the terms of use and the days allowed are set before each
 * test, so that every expected day can be counted back from one fixed morning.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { setConfigID } from '../../config/settings.ts'
import { setPeopleID } from '../../config/signIn.ts'
import { resetRecords } from '../../core/record.ts'
import { dateDiffInDays, dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { checkElogLock, lockElog } from '../../elog/certification.ts'
import { usePhone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { checkUncertifiedLogs, keepUpWithCert, unLockELog } from './certificationGates.ts'

const phone = simulatedPhone()
const daysBack = (days: number) => dayDelta(todayMidnight(), -days)

beforeEach(async () => {
  steppedTime('2026-03-10T08:00')
  usePhone(phone)
  await openKVDDatabase()
  await createTables()
  resetRecords()
  setPeopleID(7)
  logLoading.downloadEldDay = -1
  // One millisecond into the tenth day back: termsDay cuts it to that day's midnight, and only
  // later days count, so day 9 is the oldest that can be overdue.
  appState.agreedToTerms = daysBack(10) + 1
  setConfigID('DAYS_CERT_REQ', 3)
})

test('a day is overdue when it is older than the carrier allows and younger than the terms of use', async () => {
  await lockElog(daysBack(5))
  const days = (await checkUncertifiedLogs()).map((day) => dateDiffInDays(day, todayMidnight()))
  // Day 5 is certified, and day 3 is not yet older than the 3 days allowed. The list runs from the
  // oldest on, so keepUpWithCert, which takes its last entry, names day 4.
  expect(days).toEqual([9, 8, 7, 6, 4])
  expect(await keepUpWithCert()).toBe(daysBack(4))

  setConfigID('DAYS_CERT_REQ', 15)
  expect(await checkUncertifiedLogs()).toEqual([])
})

test('a certification is taken back only when the driver agrees', async () => {
  await lockElog(daysBack(1))
  phone.dialogs.answer('No')
  expect([await unLockELog(daysBack(1)), await checkElogLock(daysBack(1))]).toEqual(['declined', true])
  phone.dialogs.answer('Yes')
  expect([await unLockELog(daysBack(1)), await checkElogLock(daysBack(1))]).toEqual(['unlocked', false])
})

test('a certification that the phone could not take back stays, and so does its note', async () => {
  await lockElog(daysBack(1))
  // With the table renamed, the note can't be written. It goes to removeLogSignOff as `alongside`,
  // so the removal must fail with it and leave the lock.
  await db.write('ALTER TABLE eventlog RENAME TO lost')
  expect(await unLockELog(daysBack(1), { quiet: true })).toBe('failed')
  expect(await checkElogLock(daysBack(1))).toBe(true)
})

test('whoever takes back a certification that isn’t there gets an answer too', async () => {
  expect(await unLockELog(daysBack(2), { quiet: true })).toBe('unlocked')
})
