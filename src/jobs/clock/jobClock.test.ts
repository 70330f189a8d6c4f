/*
 * Tests clocking in and out of jobs against a simulated phone with a real table clocklog. Each
 * test taps a job, answers the question that follows, and then compares the rows with the job that
 * counts as current. Time moves only when a test lets it pass.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { createTables } from '../../config/database/schema.ts'
import { db, openKVDDatabase } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { resetRecords } from '../../core/record.ts'
import { HOUR } from '../../core/text/units.ts'
import { usePhone } from '../../platform/phone.ts'
import { jobList } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeItem } from '../route/routeItem.ts'
import { clockOut, isClockedInto, selectJob } from './jobClock.ts'

/**
 * A ScheduleID other than 0 makes these stops jobs that can be clocked into, and it alone tells
 * which of them is current.
 */
const GROCER = routeItem({ ScheduleID: 71, RouteDetailID: 171, JobID: 302, JobLat: 37.2, JobLon: -93.2 })
const LUMBER = routeItem({ ScheduleID: 72, RouteDetailID: 172, JobID: 303, JobLat: 37.9, JobLon: -91.7 })

async function openDay() {
  const time = steppedTime('2026-06-10T08:00:20')
  const phone = simulatedPhone()
  usePhone(phone)
  await openKVDDatabase()
  await createTables()
  resetRecords()
  const at = Date.now()
  // The place that a tap must pick up: the first test finds it again in lastPosition and in
  // clockinlatlon.
  phone.position.moveTo({
    at,
    lat: 37.0655,
    lon: -94.542,
    accuracyMeters: 8,
    speedMetersPerSecond: 0,
    headingDegrees: 0,
  })
  return { time, ...phone }
}

let day: Awaited<ReturnType<typeof openDay>>
beforeEach(async () => {
  day = await openDay()
})

const clocked = () => db.read('SELECT * FROM clocklog ORDER BY rowid')
/**
 * Only updates fail, so a clock-in can still insert its row while a clock-out can't be stored.
 */
const fillDisk = () =>
  db.write("CREATE TRIGGER full BEFORE UPDATE ON clocklog BEGIN SELECT RAISE(FAIL, 'full'); END")

test('a tap clocks the driver in where he is, and the next one out', async () => {
  day.dialogs.answer('Yes')
  await selectJob(GROCER)
  expect(isClockedInto(GROCER)).toBe(true)
  const clockin = Date.now()
  expect([configNumber('CLOCK_IN'), configNumber('SCHEDULE_ID')]).toEqual([clockin, 71])
  expect(lastPosition.lat).toBe(37.0655)

  await day.time.passes(HOUR)
  // Not awaited, as the tap ends only after the answer. This leaves time to look at the open
  // question.
  const tap = selectJob(GROCER)
  await day.time.settled()
  expect(day.dialogs.open).toMatchObject([{ message: 'Do you want to clock out?' }])
  day.dialogs.answer('Yes')
  await tap
  expect(await clocked()).toMatchObject([
    { jobid: '', scheduleid: 71, clockin, clockinlatlon: '37.0655, -94.542', clockout: clockin + HOUR },
  ])
  expect([isClockedInto(GROCER), configNumber('CLOCK_IN')]).toEqual([false, 0])
})

test('another job ends the one before', async () => {
  for (const job of [GROCER, LUMBER]) {
    day.dialogs.answer('Yes')
    await selectJob(job)
    await day.time.passes(HOUR)
  }
  expect(await clocked()).toMatchObject([
    { scheduleid: 71, clockout: expect.any(Number) },
    { scheduleid: 72, clockout: null },
  ])
  expect(isClockedInto(LUMBER)).toBe(true)
  // Two taps, but one signal: the first finds no current job and asks without vibrating or
  // beeping.
  expect(day.screen.noticed).toEqual(['vibrates 300', 'beeps 1'])
})

test('a list that comes while the driver answers clocks him into no other job', async () => {
  jobList.joblistAll = [GROCER, LUMBER]
  const tap = selectJob(jobList.joblistAll[1])
  await day.time.settled()
  // The tapped entry stood at index 1, which the new list doesn't have. The clock works on a copy
  // made before the question.
  jobList.joblistAll = [LUMBER]
  day.dialogs.answer('Yes')
  await tap
  expect(isClockedInto(LUMBER)).toBe(true)
})

test('a switch that the phone could not store is over: a later clock-out clocks into nothing', async () => {
  day.dialogs.answer('Yes')
  await selectJob(GROCER)
  await fillDisk()
  day.dialogs.answer('Yes')
  // The switch first clocks out of GROCER. That fails, so the clock-in to LUMBER isn't tried and
  // GROCER stays current.
  await selectJob(LUMBER)
  expect(isClockedInto(GROCER)).toBe(true)

  await db.write('DROP TRIGGER full')
  await day.time.passes(HOUR)
  expect(await clockOut()).toBe(true)
  await day.time.passes(HOUR)
  // A single row shows that LUMBER was never stored, neither at the failed switch nor after the
  // later clock-out.
  expect(await clocked()).toHaveLength(1)
  expect([isClockedInto(GROCER), isClockedInto(LUMBER)]).toEqual([false, false])
})
