// Shared by the uploads of engine transitions, periodic records and events. Each row is sent as a line of text. The server's answer lists
// the record times of the rows that it has stored.
import { db } from '../../config/db.ts'
import { getCompanyID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { LAST_SERVER_ID } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { listOf } from '../../server/fields.ts'
import { refusedIDs } from '../../server/lists/localIDs.ts'
import { instant } from '../../server/reader.ts'
import type { Reply } from '../../server/request.ts'
import { whereUnchanged } from '../../server/uploader.ts'

type Value = string | number | null
type Row = Record<string, Value>

/** A missing value is written "null". */
export const lineOf = (values: Value[], separator: string) => values.map(String).join(separator)

export const batchOf = <Sent>(rows: Sent[]) => (rows.length > 0 ? [rows] : [])

/**
 * The sent rows that the server has stored, by the times in its reply. Other rows may have the same time: they weren't sent, and don't
 * count.
 */
export function storedOf<Sent extends Row>(rows: Sent[], key: keyof Sent, { RECORDTIME }: Reply): Sent[] {
  const times = new Set<unknown>(listOf(RECORDTIME).map(instant))
  return rows.filter((row) => times.has(row[key]))
}

/** Changes those of the rows that are still as they were sent. False if there was none. */
export async function changeSent(change: string, rows: Row[]): Promise<boolean> {
  const changed = await db.transact(rows.map((row) => whereUnchanged(change, row)))
  return changed.ok && changed.value.some(({ rowsAffected }) => rowsAffected > 0)
}

/**
 * The SQL condition for records that can be sent now. If a driver has made a truck on the phone, its records wait until the carrier has
 * given it an id, which may be when that driver signs in again. Records of other trucks don't wait for them.
 */
export function ofNamedTrucks(): { isNamed: string; refused: number[] } {
  const refused = refusedIDs()
  const made = `SELECT assetid FROM newassets WHERE assetid > ${LAST_SERVER_ID}
    AND assetid NOT IN (${refused.map(() => '?').join(', ')})`
  return { isNamed: `ifnull(assetid, 0) NOT IN (${made})`, refused }
}

/** The truck for which records are sent. A tablet that is paired to a truck always sends for that one, even if no driver is signed in. */
export const truckFields = (rows: { assetid: number | null }[]): Reply => ({
  COMPANYID: tabletPair.companyID || Math.max(getCompanyID(), 0) || 0,
  ASSETID: tabletPair.assetID || (rows.findLast(({ assetid }) => assetid)?.assetid ?? 0),
  FOB_ID: tabletPair.assetID ? tabletPair.fobID : '',
})

/** How many rows are sent in one request. After a failure there are fewer, so that some get through a weak network. */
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
