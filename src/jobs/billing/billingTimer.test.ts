/*
 * Tests the billing timer from the tap on the page, through the table jobratelog, to what the
 * simulated server receives. Each test opens a day of its own and moves its clock by hand, so
 * lengths can be compared exactly. The later tests delay or alter the server's answers, to show
 * that a row leaves the table only when its end has reached the carrier.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { SEND_JOBRATE_LOG } from '../../core/commands.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { billingTimer } from '../../records/route/billingTimer.ts'
import { bringBackBillingTimer } from './billingTimer.ts'
import { openBillingTimer } from './billingTimerPage.ts'

const DETENTION = 11

async function openDay() {
  const day = await simulatedDay()
  const page = openBillingTimer()
  await day.time.passes(SECOND)
  // Gives a pair of rate and length for each message received. The message of a start has no
  // STOPTIMER, so its length is null; a timer of two hours ends as DETENTION with 2 * HOUR.
  const billed = () =>
    (day.server.holdings.received.billedTimes ?? []).map(({ RATEID, STARTTIMER, STOPTIMER }) => [
      RATEID,
      STOPTIMER && Number(STOPTIMER) - Number(STARTTIMER),
    ])
  return { ...day, page, billed, waits: () => db.read('SELECT * FROM jobratelog') }
}

test('without a rate no timer runs, and with one its time is billed once', async () => {
  const { page, billed, waits, time } = await openDay()
  await page.startBillingTimer()
  expect([billingTimer.startTimer, page.page.refusal]).toEqual([0, 'You have not selected a rate.'])

  billingTimer.jobRateID = DETENTION
  await page.startBillingTimer()
  await time.passes(2 * HOUR)
  expect(page.elapsed()).toBe(2 * HOUR)
  await page.startBillingTimer()
  await time.passes(MINUTE)
  expect(billed().filter(([, length]) => length)).toEqual([[DETENTION, 2 * HOUR]])
  expect(await waits()).toEqual([])
})

test('a timer outlasts the app and its rate', async () => {
  const { page, waits } = await openDay()
  billingTimer.jobRateID = DETENTION
  await page.startBillingTimer()
  const { startTimer } = billingTimer

  // Empties the memory as an end of the app would. The row without a stoptimer is still in the
  // table, and the timer comes back from it.
  Object.assign(billingTimer, { startTimer: 0, jobRateID: 0 })
  await bringBackBillingTimer()
  expect(billingTimer).toEqual({ startTimer, jobRateID: DETENTION })

  // Without a list the rate has no name any more. That bars only a start, so the tap still stops
  // the timer.
  referenceLists.jobRates = []
  await page.startBillingTimer()
  expect(billingTimer.startTimer).toBe(0)
  expect(await waits()).toMatchObject([{ stoptimer: expect.any(Number) }])
})

test('a start that the phone could not store starts nothing', async () => {
  const { page } = await openDay()
  billingTimer.jobRateID = DETENTION
  await db.write("CREATE TRIGGER full BEFORE INSERT ON jobratelog BEGIN SELECT RAISE(FAIL, 'full'); END")
  await page.startBillingTimer()
  expect([billingTimer.startTimer, page.page.refusal]).toEqual([0, 'work.notStored'])
})

test('a timer that is stopped while the server hears of its start is billed to its end', async () => {
  const { page, billed, server, time } = await openDay()
  billingTimer.jobRateID = DETENTION
  // The answer takes five seconds and the timer runs for one, so the row gets its end while the
  // message of its start is under way. The answer to that message must not delete the row.
  server.suffer({ kind: 'slow', ms: 5 * SECOND })
  await page.startBillingTimer()
  await time.passes(SECOND)
  await page.startBillingTimer()
  server.suffer()
  await time.passes(2 * MINUTE)
  expect(billed()).toContainEqual([DETENTION, SECOND])
})

test('news of a running timer that arrives behind its end leaves the carrier with the end', async () => {
  const { page, phone, time } = await openDay()
  const heard: unknown[] = []
  const { server } = phone.http
  phone.http.server = async (url, body) => {
    const { FUNC, STARTTIMER, STOPTIMER } = body as Record<string, unknown>
    if (FUNC !== SEND_JOBRATE_LOG) return server(url, body)
    // Only the message of a start is held up: it lands after 50 seconds, though the timer ends
    // after 20. The wait comes before the push, so the list keeps the order of arrival.
    if (!STOPTIMER) await wait(50 * SECOND)
    heard.push(STOPTIMER)
    return JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', STARTTIMER, STOPTIMER })
  }
  billingTimer.jobRateID = DETENTION
  await page.startBillingTimer()
  await time.passes(20 * SECOND)
  await page.startBillingTimer()
  await time.passes(5 * MINUTE)
  // An index above 0 means that an end arrived before the start did. If no start arrived, the
  // index is -1 and the test fails too.
  expect(heard.indexOf(null)).toBeGreaterThan(0)
  // The timer was stopped just before the five minutes passed, so the last message must carry that
  // moment: the end was sent once more.
  expect(heard.at(-1)).toBe(Date.now() - 5 * MINUTE)
})

test('an answer that names an end for a running timer leaves the timer to be billed', async () => {
  const { page, phone, waits, time } = await openDay()
  const { server } = phone.http
  phone.http.server = async (url, body) =>
    (body as Record<string, unknown>).FUNC === SEND_JOBRATE_LOG
      ? JSON.stringify({ RESULT: 'SUCCESS', KEYSTATUS: 'PASS', STOPTIMER: '2026-05-04 07:10' })
      : server(url, body)
  billingTimer.jobRateID = DETENTION
  await page.startBillingTimer()
  await time.passes(MINUTE)
  // The row stays although the answer names an end, because its own stoptimer is still null.
  expect(await waits()).toHaveLength(1)
  await page.startBillingTimer()
  await time.passes(MINUTE)
  expect(await waits()).toEqual([])
})
