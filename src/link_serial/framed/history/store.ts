/*
 * Queues the request for the next block first, then writes the received one in a single transact
 * call: each record as hex text into histdump, and one row into hist for each group that rowOf can
 * date.
 */
import { db } from '../../../config/db.ts'
import { toHexVals } from '../../../core/bytes/bytes.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { SECOND } from '../../../core/text/units.ts'
import { queueFramedCommand } from '../../connection/commandQueue.ts'
import { noteProcessedResponse } from '../../connection/serialState.ts'
import { groupsOf, rowOf } from './rows.ts'

const INSERT_DUMP = 'INSERT INTO histdump (rectime, histrec, uploaded) VALUES (?, ?, 0)'
const INSERT_ROW = `INSERT INTO hist
  (rectime, plugintype, vin, speed, odometer, dist, ignition, obdtime, processed)
  VALUES (?, ?, ?, ?, ?, ?, ?, ?, 0)`

/** Stores a block of records, both as they came and as rows that can be read, and has the device send the next ones. */
export async function takeRecords(records: Uint8Array[]): Promise<void> {
  noteProcessedResponse()
  queueFramedCommand('M', [0x4d], SECOND)
  // One reading dates the whole block and is also the upper limit for rowOf, which accepts no
  // record time later than this.
  const now = Date.now()
  const texts = records.map(toHexVals)
  for (const text of texts) deviceLog(`Getting History Data: ${text}`)
  // A group without a usable time becomes an empty list and drops out here, though its records
  // still go to histdump.
  const rows = groupsOf(records).flatMap((group) => rowOf(group, now) ?? [])
  await db.transact([
    ...texts.map((text) => ({ sql: INSERT_DUMP, values: [now, text] })),
    ...rows.map(({ plugintype, vin, speed, odometer, dist, ignition, obdtime }) => ({
      sql: INSERT_ROW,
      values: [now, plugintype, vin, speed, odometer, dist, ignition, obdtime],
    })),
  ])
}
