// What a driver makes on the phone has an id of the phone's until the carrier has given its own. Stops, locations, trucks
// and trailers count together, so that such an id means one thing everywhere, for good.
import { db } from '../../config/db.ts'
import { allQueues } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { LAST_SERVER_ID, referenceLists } from '../../records/carrier/referenceLists.ts'
import { jobList } from '../../records/route/jobList.ts'
import type { OwnidsRow } from '../../records/rows/route/ownids.ts'
import { such, whole } from '../reader.ts'

/** The carrier's ids by the phone's. */
export type OwnIDs = ReadonlyMap<number, number>

export const isLocalID = (id: number | null) => id !== null && id > LAST_SERVER_ID

/** Reads the id that the server gave. */
export const ownID = such(whole, (id) => id > 0 && !isLocalID(id))

const WAITING = `
  SELECT CAST(fld2 AS INTEGER) AS id FROM unscheduledstop WHERE type = 'N' AND fld2 IS NOT NULL
  UNION ALL SELECT jobid FROM newjob
  UNION ALL SELECT assetid FROM newassets`

const issued = record(() => ({ last: LAST_SERVER_ID }))

const FIRST_SECOND = Date.UTC(2026) / SECOND

/**
 * The second in which it is made, so that no other phone gives it to something else: a log that names it may come to one
 * before the carrier has named the thing.
 */
const idOfThisSecond = () => LAST_SERVER_ID + Math.floor(Date.now() / SECOND - FIRST_SECOND)

/** It was never used before, and never will be again. Undefined while the phone's store can't be read. */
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

/** What the carrier has named, also when the app was killed before it could tell everybody. */
export async function ownIDs(): Promise<OwnIDs> {
  const rows = await db.read<OwnidsRow>('SELECT localid, ownid FROM ownids')
  return new Map(rows.map(({ localid, ownid }) => [localid, ownid]))
}

/**
 * Those of these ids that the carrier is about to replace, or has replaced since the rows that name them were read: their
 * rows name them anew from now on. While the phone's store fails, that is each of the phone's.
 */
export async function idsUnderWay(named: (number | null)[]): Promise<ReadonlySet<number | null>> {
  const local = named.filter(isLocalID)
  // As a rule nothing waits, or it names only what the carrier knows.
  if (local.length === 0) return new Set()
  const read = await db.transact([
    ...nameInTables(),
    { sql: `SELECT id, 0 AS isNamed FROM (${WAITING}) UNION ALL SELECT localid, 1 FROM ownids` },
  ])
  if (!read.ok) return new Set(local)
  const known = read.value.at(-1)!.rows as { id: number; isNamed: number }[]
  return new Set(known.filter(({ id, isNamed }) => isNamed || !refusals.ids.has(id)).map(({ id }) => id))
}

/** A record that tells of something made on the phone waits until the carrier has named that. */
export async function tellable<Row>(rows: Row[], idsOf: (row: Row) => (number | null)[]): Promise<Row[]> {
  const underWay = await idsUnderWay(rows.flatMap(idsOf))
  return rows.filter((row) => !idsOf(row).some((id) => underWay.has(id)))
}

const refusals = record(() => ({ ids: new Set<number>() }))

export const refusedIDs = () => [...refusals.ids]

/** Nobody waits any longer for what the carrier doesn't want. It is offered again all the same. */
export function noteRefusal(localID: number): void {
  refusals.ids.add(localID)
}

/** The job clock's rows wait for nobody. The log's have a door of their own. */
const JOB_CLOCK = { table: 'clocklog', namesMade: ['jobid', 'routedetailid'] }

/** The waiting rows name by the carrier's ids whatever it has named. */
export const nameInTables = (): Statement[] => [
  ...[...allQueues(), JOB_CLOCK].flatMap(({ table, namesMade = [] }) =>
    namesMade.map((column) => ({
      sql: `UPDATE ${table} SET ${column} = ownid FROM ownids WHERE ${column} = localid`,
    })),
  ),
  // A vehicle waits as a whole.
  ...["'$.routeTractorID'", "'$.routeTrailerID'"].map((member) => ({
    sql: `UPDATE routedetails SET routedata = json_set(routedata, ${member}, ownid) FROM ownids
      WHERE localid = CASE WHEN json_valid(routedata) THEN json_extract(routedata, ${member}) END`,
  })),
]

/** Goes into the transaction that takes the made thing out of its queue. */
export const nameByCarrier = (localID: number, own: number): Statement[] => [
  { sql: 'INSERT INTO ownids (localid, ownid) VALUES (?, ?)', values: [localID, own] },
  ...nameInTables(),
]
