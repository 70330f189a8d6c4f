// What the engine's transitions, its periodic records and the events have in common: a row travels as a line of text,
// and the server names the record times of those that it has stored.
import { db } from '../../config/db.ts'
import { getCompanyID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { LAST_SERVER_ID } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { listOf } from '../../server/fields.ts'
import { refusedIDs } from '../../server/lists/ownIDs.ts'
import { instant } from '../../server/reader.ts'
import type { Reply } from '../../server/request.ts'
import { whereUnchanged } from '../../server/uploader.ts'

type Value = string | number | null
type Row = Record<string, Value>

/** What has no value is written "null". */
export const lineOf = (values: Value[], separator: string) => values.map(String).join(separator)

/** One batch, or none. */
export const batchOf = <Sent>(rows: Sent[]) => (rows.length > 0 ? [rows] : [])

/** Those of the rows sent that the reply names. Others may share their time: the server hasn't seen them. */
export function storedOf<Sent extends Row>(rows: Sent[], key: keyof Sent, { RECORDTIME }: Reply): Sent[] {
  const times = new Set<unknown>(listOf(RECORDTIME).map(instant))
  return rows.filter((row) => times.has(row[key]))
}

/** Whether it changed a row. */
export async function changeSent(change: string, rows: Row[]): Promise<boolean> {
  const changed = await db.transact(rows.map((row) => whereUnchanged(change, row)))
  return changed.ok && changed.value.some(({ rowsAffected }) => rowsAffected > 0)
}

/**
 * A condition for those that can go. What tells of a truck that a driver made waits until the carrier has named it, maybe
 * until that driver signs in again: the others pass.
 */
export function ofNamedTrucks(): { isNamed: string; refused: number[] } {
  const refused = refusedIDs()
  const made = `SELECT assetid FROM newassets WHERE assetid > ${LAST_SERVER_ID}
    AND assetid NOT IN (${refused.map(() => '?').join(', ')})`
  return { isNamed: `ifnull(assetid, 0) NOT IN (${made})`, refused }
}

/** A tablet that is paired to a truck speaks for that truck, also while nobody is signed in. */
export const truckFields = (rows: { assetid: number | null }[]): Reply => ({
  COMPANYID: tabletPair.companyID || Math.max(getCompanyID(), 0) || 0,
  ASSETID: tabletPair.assetID || (rows.findLast(({ assetid }) => assetid)?.assetid ?? 0),
  FOB_ID: tabletPair.assetID ? tabletPair.fobID : '',
})

/** How many rows go in one request: fewer after each that didn't get through, so that a weak line still carries some. */
export function batchSize({ first, least, most, step }: Record<'first' | 'least' | 'most' | 'step', number>) {
  const size = record(() => ({ rows: first }))
  return {
    rows: () => size.rows,
    grow() {
      size.rows = Math.min(size.rows + step, most)
    },
    shrink() {
      size.rows = Math.max(size.rows - step, least)
    },
  }
}
