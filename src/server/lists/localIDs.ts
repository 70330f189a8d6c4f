// A stop, location, truck or trailer that a driver makes on the phone gets an id from the phone, until the carrier has taken it and given
// its own. All four kinds share one count, so that an id never means two things.
import { db } from '../../config/db.ts'
import { allQueues } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { LAST_SERVER_ID, referenceLists } from '../../records/carrier/referenceLists.ts'
import { jobList } from '../../records/route/jobList.ts'
import type { OwnidsRow } from '../../records/rows/route/ownids.ts'
import { such, whole } from '../reader.ts'

/** The carrier's id for each id of the phone's that it has replaced. */
export type CarriersIDs = ReadonlyMap<number, number>

export const isLocalID = (id: number | null) => id !== null && id > LAST_SERVER_ID

export const readCarriersID = such(whole, (id) => id > 0 && !isLocalID(id))

const WAITING = `
  SELECT CAST(fld2 AS INTEGER) AS id FROM unscheduledstop WHERE type = 'N' AND fld2 IS NOT NULL
  UNION ALL SELECT jobid FROM newjob
  UNION ALL SELECT assetid FROM newassets`

const issued = record(() => ({ last: LAST_SERVER_ID }))

const FIRST_SECOND = Date.UTC(2026) / SECOND

/**
 * The time in seconds makes it unlikely that two phones give the same id to different things. That matters because a log with such an id
 * may come to another phone before the carrier has replaced it.
 */
const idOfThisSecond = () => LAST_SERVER_ID + Math.floor(Date.now() / SECOND - FIRST_SECOND)

/** An id that was never used before, and never will be again. Undefined if the database can't be read. */
export async function newLocalID(): Promise<number | undefined> {
  const used = await db.tryRead<{ id: number | null }>(
    `SELECT max(id) AS id FROM (${WAITING} UNION ALL SELECT localid FROM ownids)`,
  )
  if (!used.ok) return undefined
  const lists = [
    ...jobList.joblistAll.map(({ RouteDetailID }) => RouteDetailID),
    ...referenceLists.activejobs.map(({ JobID }) => JobID),
    ...referenceLists.assetList.map(({ ID }) => ID),
  ]
  const last = lists.reduce((last, id) => Math.max(last, id), Math.max(issued.last, used.value[0].id ?? 0))
  issued.last = Math.max(last + 1, idOfThisSecond())
  return issued.last
}

/** Read from the database, so that ids which the carrier gave just before the app was killed are there, too. */
export async function carriersIDs(): Promise<CarriersIDs> {
  const rows = await db.read<OwnidsRow>('SELECT localid, ownid FROM ownids')
  return new Map(rows.map(({ localid, ownid }) => [localid, ownid]))
}

/** Returns a function that gives the carrier's id for the phone's. All other ids stay. */
export const carriersIDIn = (ids: CarriersIDs) => (id: number) => ids.get(id) ?? id

/**
 * Which of these ids can't be sent now: those that the carrier hasn't replaced yet, and those that it has replaced since the caller read its
 * rows. The rows in the database have the new ids by then. If the database fails, no id of the phone's can be sent.
 */
export async function idsUnderWay(named: (number | null)[]): Promise<ReadonlySet<number | null>> {
  const local = named.filter(isLocalID)
  // Usually all ids are the carrier's.
  if (local.length === 0) return new Set()
  const read = await db.transact([
    ...replaceIDsInTables(),
    { sql: `SELECT id, 0 AS isNamed FROM (${WAITING}) UNION ALL SELECT localid, 1 FROM ownids` },
  ])
  if (!read.ok) return new Set(local)
  const known = read.value.at(-1)!.rows as { id: number; isNamed: number }[]
  return new Set(known.filter(({ id, isNamed }) => isNamed || !refusals.ids.has(id)).map(({ id }) => id))
}

/** The rows that can be sent now. A row about a truck that was made on the phone waits until the carrier has given that truck an id. */
export async function sendable<Row>(rows: Row[], idsOf: (row: Row) => (number | null)[]): Promise<Row[]> {
  const underWay = await idsUnderWay(rows.flatMap(idsOf))
  return rows.filter((row) => !idsOf(row).some((id) => underWay.has(id)))
}

const refusals = record(() => ({ ids: new Set<number>() }))

export const refusedIDs = () => [...refusals.ids]

/** The carrier has refused what has this id. Rows about it no longer wait, although it will be offered again. */
export function noteRefusal(localID: number): void {
  refusals.ids.add(localID)
}

/** The job clock's rows need the carrier's ids, too, but aren't sent. The log's rows are changed elsewhere, by `changeDay`. */
const JOB_CLOCK = { table: 'clocklog', localIDsIn: ['jobid', 'routedetailid'] }

/** Replaces the phone's ids by the carrier's in all rows that wait to be sent. */
export const replaceIDsInTables = (): Statement[] => [
  ...[...allQueues(), JOB_CLOCK].flatMap(({ table, localIDsIn = [] }) =>
    localIDsIn.map((column) => ({
      sql: `UPDATE ${table} SET ${column} = ownid FROM ownids WHERE ${column} = localid`,
    })),
  ),
  ...["'$.routeTractorID'", "'$.routeTrailerID'"].map((member) => ({
    sql: `UPDATE routedetails SET routedata = json_set(routedata, ${member}, ownid) FROM ownids
      WHERE localid = CASE WHEN json_valid(routedata) THEN json_extract(routedata, ${member}) END`,
  })),
]

/** Stores the id that the carrier has given. Belongs into the transaction that takes the thing itself out of its queue. */
export const storeCarriersID = (localID: number, carriersID: number): Statement[] => [
  { sql: 'INSERT INTO ownids (localid, ownid) VALUES (?, ?)', values: [localID, carriersID] },
  ...replaceIDsInTables(),
]
