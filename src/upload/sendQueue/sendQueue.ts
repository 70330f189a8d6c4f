// Sends logs that the driver mails, and output files for an officer. All are sent at the same time, as the officer may be waiting.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { SEND_SENDQUEUE } from '../../core/commands.ts'
import type { QueueTable } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import type { SendqueueRow } from '../../records/rows/log/sendqueue.ts'
import { wholeOf } from '../../server/fields.ts'
import { getEditionAPI } from '../../server/hosts/addresses.ts'
import { request, whileConnected } from '../../server/request.ts'
import { whereUnchanged } from '../../server/uploader.ts'
import { ofNamedTrucks } from '../engine/lines.ts'
import { uploadEngineData } from '../engine/transitions.ts'
import { unsentDays } from '../log/logDays.ts'
import { uploadELD } from '../log/logUpload.ts'

/**
 * Rows by their `timesent`. `underWay`: is being sent. The server may take minutes to answer, and would mail a log twice. `gone`: the
 * server has it, but the phone was too full to delete its row.
 */
const state = record(() => ({ underWay: new Set<number>(), gone: new Set<number>() }))

/**
 * Sends the waiting rows. A carrier may want its records first, from which it makes the mails: then a row waits for all log days before
 * today, and for the engine records that the phone had when the row was written. Later ones may come without end.
 */
export async function uploadSendQueue(): Promise<void> {
  const driver = getPeopleID()
  await countSendQueue()
  if (uploads.sendQItems === 0) return
  const sentUntil = uploads.waitForLogUpload ? await recordsSentUntil(driver) : Infinity
  // Read last, so that a row which was sent meanwhile isn't sent again.
  const sql = 'SELECT rowid, * FROM sendqueue WHERE peopleid = ? ORDER BY rowid'
  const rows = await db.tryRead<SendqueueRow>(sql, [driver])
  if (!rows.ok || driver !== getPeopleID()) return
  const waiting = rows.value.filter(({ timesent }) => !state.underWay.has(timesent))
  const ready = waiting.filter(({ timesent }) => timesent <= sentUntil)
  if (ready.length < waiting.length) {
    void uploadELD('uploadSendQueue')
    void uploadEngineData()
  }
  await Promise.all(ready.map(send))
}

export const sentLogsQueue: QueueTable = {
  table: 'sendqueue',
  name: 'Logs to be sent',
  upload: uploadSendQueue,
  holdsDriver: 'for a minute',
}

/** When the phone got the first engine record that the server lacks; 0 if it lacks a log day before today. */
async function recordsSentUntil(driver: number): Promise<number> {
  const days = await unsentDays(driver, todayMidnight())
  if (days && days.length > 0) return 0
  const { isNamed, refused } = ofNamedTrucks()
  const found = await db.tryRead<{ first: number | null }>(
    `SELECT MIN(recordtime) AS first FROM periodic WHERE uploaded = 0 AND transtime <> -1 AND transtime < ? AND ${isNamed}`,
    [Date.now(), ...refused],
  )
  return (found.ok && found.value[0].first) || Infinity
}

async function send(row: SendqueueRow): Promise<void> {
  state.underWay.add(row.timesent)
  try {
    if (!state.gone.has(row.timesent) && !(await isTaken(row))) return
    const removed = await db.transact([whereUnchanged('DELETE FROM sendqueue', row)])
    if (removed.ok) state.gone.delete(row.timesent)
    else state.gone.add(row.timesent)
    await countSendQueue()
  } finally {
    state.underWay.delete(row.timesent)
  }
}

async function isTaken(row: SendqueueRow): Promise<boolean> {
  const reply = await request(SEND_SENDQUEUE, fieldsOf(row), {
    url: getEditionAPI(),
    timeoutMs: whileConnected(3 * MINUTE),
  })
  return reply.ok && wholeOf(reply.value.TIMESENT) === row.timesent
}

const fieldsOf = (row: SendqueueRow) => ({
  PRODUCT_CODE: build.productCode,
  PRODUCT_REGISTRATION_ID: build.productRegistrationID,
  CC: row.cc,
  SENDTYPE: row.type,
  TIMESENT: row.timesent,
  LAT: row.lat,
  LON: row.lon,
  RECID: row.id,
  ITEMDATE: row.itemdate,
  BODY: row.body,
  EMAIL: row.email,
  STARTDATE: row.startdate,
  ENDDATE: row.enddate,
})

export async function countSendQueue(): Promise<void> {
  const sql = 'SELECT COUNT(*) AS count FROM sendqueue WHERE peopleid = ?'
  const counted = await db.tryRead<{ count: number }>(sql, [getPeopleID()])
  if (counted.ok) uploads.sendQItems = counted.value[0].count
}
