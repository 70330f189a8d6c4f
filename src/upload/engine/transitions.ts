/*
 * Uploads waiting rows of `enginetrans` in batches. The oldest rows by `rowid` are read, each is
 * sent as one text, and those that the reply confirms are marked as uploaded, so that the next
 * read passes over them. The outcome of a batch sets the size of the next. A time in `state` holds
 * back calls that come too soon.
 */
import { db } from '../../config/db.ts'
import { SEND_ENGINE_DATA } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import type { EnginetransRow } from '../../records/rows/engine/enginetrans.ts'
import { isUnreached, request } from '../../server/request.ts'
import { uploader } from '../../server/uploader.ts'
import { batchOf, batchSize, changeSent, lineOf, ofNamedTrucks, storedOf, truckFields } from './lines.ts'
import { uploadPeriodicRecords } from './periodic.ts'

/**
 * This order is also the order of the values in a sent line, so a column that is moved here moves
 * for the server too.
 */
const COLUMNS = [
  'recordtime',
  'vin',
  'type',
  'assetid',
  'speed',
  'histtime',
  'transtime',
  'datastream',
] as const
type Transition = Pick<EnginetransRow, 'rowid' | (typeof COLUMNS)[number]>

const WAITING = `SELECT rowid, ${COLUMNS.join(', ')} FROM enginetrans WHERE uploaded = 0 AND transtime <> -1`

const state = record(() => ({ lastUploadEngineData: 0 }))
const size = batchSize({ first: 50, least: 5, most: 100, step: 5 })

const transitions = uploader<Transition[]>({
  async select() {
    const { isNamed, refused } = ofNamedTrucks()
    const sql = `${WAITING} AND ${isNamed} ORDER BY rowid LIMIT ?`
    return batchOf(await db.read<Transition>(sql, [...refused, size.rows()]))
  },
  send: (rows) => request(SEND_ENGINE_DATA, { ...truckFields(rows), DATAREC: rows.map(transitionLine) }),
  acknowledge(rows, reply) {
    size.grow()
    return changeSent('UPDATE enginetrans SET uploaded = 1', storedOf(rows, 'recordtime', reply))
  },
  // Only an unreached server makes the next batch smaller. After another failure the size grows,
  // as it does after a success.
  failed: ({ why }) => (isUnreached(why) ? size.shrink() : size.grow()),
})

function transitionLine(row: Transition): string {
  const values = COLUMNS.map((column) => row[column])
  return lineOf(values, '|')
}

/** Sends the engine's transitions, as its start, and the device's periodic records. Runs twice a minute at most. */
export async function uploadEngineData(): Promise<void> {
  if (timeSince(state.lastUploadEngineData) < 30 * SECOND)
    return deviceLog('Waiting to upload Periodic records')
  // Set before anything is awaited: a second call during the upload is turned away, and a failed
  // upload also uses up its 30 seconds.
  state.lastUploadEngineData = Date.now()
  deviceLog('GO upload ENGINETRANS records')
  await Promise.all([transitions.upload(), uploadPeriodicRecords()])
}
