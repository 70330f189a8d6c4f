// Tells which lines of a month file the database holds already. The database compares them itself, so that the screen never waits for it.
import { db } from '../../config/db.ts'
import type { EngineRecord } from './monthFile.ts'

const COLUMNS = [
  'peopleid',
  'assetid',
  'histtime',
  'transtime',
  'recordtime',
  'iosixstr',
  'firmware',
  'vin',
  'uploaded',
  'covered',
  'pluginmfg',
] as const satisfies (keyof EngineRecord)[]

const field = (name: (typeof COLUMNS)[number]) => `line.value ->> ${COLUMNS.indexOf(name)}`

/**
 * A truck has only one record of a moment, so truck and time tell which it is. But a truck that the driver made on the
 * phone gets another id from the carrier, and the file may hold the first one. Then driver, time and text tell it.
 */
const IS_UNKNOWN = `NOT EXISTS (
  SELECT 1 FROM periodic WHERE transtime = ${field('transtime')}
    AND (assetid = ${field('assetid')} OR (peopleid = ${field('peopleid')} AND iosixstr = ${field('iosixstr')}))
)`

const listOf = (records: EngineRecord[]) =>
  JSON.stringify(records.map((record) => COLUMNS.map((name) => record[name])))

/** Inserts the records that the database doesn't hold: all of them, or none. */
export const insertUnknown = (records: EngineRecord[]) =>
  db.write(
    `INSERT INTO periodic (${COLUMNS.join(', ')})
     SELECT ${COLUMNS.map(field).join(', ')} FROM json_each(?) AS line WHERE ${IS_UNKNOWN}`,
    [listOf(records)],
  )

/** The indexes of the records that the database doesn't hold; undefined if it can't be read. */
export async function placesOfUnknown(records: EngineRecord[]): Promise<number[] | undefined> {
  const found = await db.tryRead<{ key: number }>(
    `SELECT line.key FROM json_each(?) AS line WHERE ${IS_UNKNOWN}`,
    [listOf(records)],
  )
  return found.ok ? found.value.map(({ key }) => key) : undefined
}
