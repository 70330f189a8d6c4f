// Which lines of a month file the database holds already. It compares them itself, so the screen never waits for it.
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

/** A truck has one record of a moment. One made on the phone has got another number since, but says the same. */
const IS_UNKNOWN = `NOT EXISTS (
  SELECT 1 FROM periodic WHERE transtime = ${field('transtime')}
    AND (assetid = ${field('assetid')} OR (peopleid = ${field('peopleid')} AND iosixstr = ${field('iosixstr')}))
)`

const listOf = (records: EngineRecord[]) =>
  JSON.stringify(records.map((record) => COLUMNS.map((name) => record[name])))

/** All of them, or none. */
export const insertUnknown = (records: EngineRecord[]) =>
  db.write(
    `INSERT INTO periodic (${COLUMNS.join(', ')})
     SELECT ${COLUMNS.map(field).join(', ')} FROM json_each(?) AS line WHERE ${IS_UNKNOWN}`,
    [listOf(records)],
  )

/** The places in the list of those that the database doesn't hold; undefined when it can't tell. */
export async function placesOfUnknown(records: EngineRecord[]): Promise<number[] | undefined> {
  const found = await db.tryRead<{ key: number }>(
    `SELECT line.key FROM json_each(?) AS line WHERE ${IS_UNKNOWN}`,
    [listOf(records)],
  )
  return found.ok ? found.value.map(({ key }) => key) : undefined
}
