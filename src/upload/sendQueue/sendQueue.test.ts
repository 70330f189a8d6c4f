/*
 * Runs the real send queue and ticket queue on a simulated phone, against a simulated carrier and
 * clock. The tests write rows with plain SQL, call the uploader, and compare what reached the
 * server with what is left in the table. `day` notes the requests of both queues in `asked` and
 * can hold back their answers, which shows what happens to a row between its request and its
 * deletion.
 */
import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { SAVE_SUPPORT_TICKET, SEND_SENDQUEUE } from '../../core/commands.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { refused } from '../../platform/tried.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { uploadSendQueue } from './sendQueue.ts'
import { uploadTicketQueue } from './tickets.ts'

/** A day in which only the test sends the queue, and not the app by itself. */
async function day() {
  const opened = await simulatedDay()
  await opened.time.passes(MINUTE)
  // With this off, `uploadSendQueue` skips `recordsSentUntil` and no row has to wait for log days
  // or engine records.
  uploads.waitForLogUpload = false
  const asked: { FUNC: number; TIMESENT?: number }[] = []
  const { server } = opened.phone.http
  /** The server answers requests for the queue only when this has settled. */
  let answers: Promise<void> | undefined
  opened.phone.http.server = async (url, body) => {
    const { FUNC, TIMESENT } = body as (typeof asked)[number]
    if (FUNC !== SEND_SENDQUEUE && FUNC !== SAVE_SUPPORT_TICKET) return server(url, body)
    // Noted before the wait, so that a request counts as asked while its answer is still held
    // back.
    asked.push({ FUNC, TIMESENT })
    await answers
    return server(url, body)
  }
  return {
    ...opened,
    asked,
    isSlow() {
      // The promise runs its callback at once, so `answer` is already the real resolver when it is
      // returned.
      let answer: () => void = () => undefined
      answers = new Promise((resolve) => {
        answer = resolve
      })
      return answer
    },
  }
}

/**
 * Taken before a test puts a mock over `db.transact`, so that the mock can still pass statements
 * on to the real one.
 */
const { transact } = db

/**
 * The times become `timesent`, by which the queue tells rows apart and which the server must send
 * back.
 */
const queue = (...times: number[]) =>
  db.transact(
    times.map((time) => ({
      sql: "INSERT INTO sendqueue (peopleid, type, timesent, email) VALUES (50211, 1, ?, 'officer@state.example')",
      values: [time],
    })),
  )
const waiting = async () =>
  (await db.read<{ timesent: number }>('SELECT timesent FROM sendqueue')).map(({ timesent }) => timesent)

test('a log is mailed once, however slow the server is, and holds up no other', async () => {
  const { time, asked, isSlow } = await day()
  const answer = isSlow()
  await queue(1)
  // Not awaited, as it can't end before `answer()` is called.
  void uploadSendQueue()
  await time.passes(MINUTE)
  await queue(2)
  // This call reads both rows, but row 1 is still in `underWay`, so only row 2 is requested.
  void uploadSendQueue()
  await time.settled()
  expect(asked.map(({ TIMESENT }) => TIMESENT)).toEqual([1, 2])

  answer()
  await time.settled()
  expect([await waiting(), uploads.sendQItems]).toEqual([[], 0])
})

test('without an answer it stays, and goes again by itself', async () => {
  const { time, server } = await day()
  server.suffer({ kind: 'down' })
  await queue(1)
  await uploadSendQueue()
  // Without a reply `send` returns before the delete, and its `finally` takes the row out of
  // `underWay`, so it may be tried again.
  expect([await waiting(), uploads.sendQItems]).toEqual([[1], 1])
  server.comesBack()
  // Long enough for the 15-second loop in `start.ts`, which calls the queue while `sendQItems` is
  // above 0.
  await time.passes(30 * SECOND)
  expect([await waiting(), server.holdings.received.sentLogs.length]).toEqual([[], 1])
})

test('a log that a full phone can not take out of the queue is not mailed again', async () => {
  const { time, asked } = await day()
  await queue(1)
  // Refuses only batches with a DELETE: the server takes the log, but its row can't be removed.
  const full = vi
    .spyOn(db, 'transact')
    .mockImplementation(async (statements) =>
      statements.some(({ sql }) => sql.startsWith('DELETE'))
        ? refused('failed', 'full')
        : transact(statements),
    )
  await uploadSendQueue()
  await time.passes(MINUTE)
  // The row is now in `gone`, so later turns skip the request and try only the delete.
  expect([asked.length, await waiting()]).toEqual([1, [1]])
  full.mockRestore()
  await time.passes(MINUTE)
  expect([asked.length, await waiting()]).toEqual([1, []])
})

const yesterday = () => dayDelta(todayMidnight(), -1)

// The queued log has `timesent` 7. An unsent engine record with `recordtime` 6 sets the limit to
// 6, and the log waits as 7 > 6. With 8 it goes, as 7 <= 8. An unsent log day sets the limit to 0.
// The values are functions, so that the dates are taken from the simulated day.
test.each([
  { lacks: 'a log day', sql: 'UPDATE elog SET uploaded = 0 WHERE logdate = ?', values: () => [yesterday()] },
  {
    lacks: 'an engine record',
    sql: 'INSERT INTO periodic (transtime, recordtime, assetid, uploaded) VALUES (?, 6, 41, 0)',
    values: () => [yesterday()],
  },
  {
    lacks: 'only an engine record that came after the log was queued',
    sql: 'INSERT INTO periodic (transtime, recordtime, assetid, uploaded) VALUES (?, 8, 41, 0)',
    values: () => [yesterday()],
    goes: true,
  },
  {
    lacks: 'only a record without a time',
    sql: 'INSERT INTO periodic (transtime, recordtime, assetid, uploaded) VALUES (-1, 6, 41, 0)',
    goes: true,
  },
  {
    lacks: 'only a day that never goes up',
    sql: 'UPDATE elog SET uploaded = 0 WHERE logdate = ?',
    values: () => [yesterday()],
    firstDay: () => todayMidnight(),
    goes: true,
  },
])('while the server lacks $lacks, a log goes: $goes', async ({ sql, values, firstDay, goes = false }) => {
  const { asked } = await day()
  uploads.waitForLogUpload = true
  uploads.logUploadFromDate = firstDay?.() ?? 0
  await db.write(sql, values?.() ?? [])
  await queue(7)
  await uploadSendQueue()
  expect(asked.length > 0).toBe(goes)
})

test('a ticket stays until the server names it, and is its writer’s, whoever has the phone', async () => {
  const { time, phone, asked, server } = await day()
  const { id } = server.driver('Renee')
  await db.write(`INSERT INTO tickets VALUES (${id}, 1781100000000, 'The screen is dark', '{}')`)
  const carrier = phone.http.server
  // Reports success but doesn't name the ticket's timestamp, so `acknowledge` returns false and
  // the row stays.
  phone.http.server = async () => '{"RESULT":"SUCCESS","KEYSTATUS":"PASS","RECORDTIME":""}'
  await uploadTicketQueue()
  phone.http.server = carrier
  // Comes within the ten-second spacing of the first try, so nothing is asked although the carrier
  // answers again.
  await uploadTicketQueue()
  expect(asked).toEqual([])
  expect(await db.read('SELECT 1 FROM tickets')).toHaveLength(1)

  await time.passes(11 * SECOND)
  await uploadTicketQueue()
  expect(await db.read('SELECT 1 FROM tickets')).toEqual([])
  expect(server.holdings.received.tickets).toMatchObject([{ NOTES: 'The screen is dark', PEOPLEID: id }])
})
