// The past days' manifests that wait for the carrier, one row a day.
import { agreeIfNew } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { isAlike, joinFields } from '../../core/changes.ts'
import { UPDATE_DAILY_MANIFEST } from '../../core/commands.ts'
import type { QueueTable } from '../../core/queues.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { tellable } from '../../jobs/made/ownIDs.ts'
import { officeFirst } from '../../jobs/vehicle/officeFirst.ts'
import { addedIn, declaredBy, papersAnew } from '../../jobs/vehicle/pastPapers.ts'
import { isAllStored, storeSurely } from '../../jobs/vehicle/storeSurely.ts'
import { routeHere } from '../../jobs/vehicle/uploadRouteDetails.ts'
import { insertInto, type Statement } from '../../platform/storage/database.ts'
import {
  agreedSummaries,
  type DaySummary,
  DECLARED,
  type Declared,
  eldSummaryObj,
  summaryOf,
} from '../../records/log/eldSummaryObj.ts'
import { type Manifest, routeData, type Vehicle } from '../../records/route/routeData.ts'
import { papersOf } from '../../records/route/routeSaves.ts'
import type { ManifestupdateRow } from '../../records/rows/route/manifestupdate.ts'
import { getELDSummary, storeEldSummary } from '../../server/lists/daySummaries.ts'
import { agreeFirst, noteSent, ownWords, type Words } from '../../server/lists/ownWords.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { declaredIn, emptyManifest, inManifest } from './dayManifest.ts'
import { declare, declaredFor } from './declaredDay.ts'

/** In place of the day's last row. */
export async function storeManifestRow(manifest: Manifest): Promise<void> {
  const [row, day] = [rowOf(manifest), manifest.RouteDay]
  await storeSurely(papersOf(day), async () => {
    const isStored = await store(row, day)
    if (isStored) void uploadManifestUpdate()
    return isStored
  })
}

/**
 * The route of a day that has ended, whose driver has gone on with another phone: what he had changed in it, and `agreed` lacks, waits as
 * a correction of that day. One that waits already knows more.
 */
export function leftManifest(route: Vehicle, agreed: Partial<Vehicle>, driver: number): Statement[] {
  const { RouteDate, RouteID } = route
  const [said, known] = [declaredBy(route), declaredBy(agreed)]
  // Its odometer goes on whatever he says.
  const papers = DECLARED.filter((name) => name !== 'RouteODEnd')
  if (papers.every((name) => isAlike(said[name], known[name]))) return []
  const empty = emptyManifest(RouteDate)
  // Once he is signed in, the phone has heard what he said of the day elsewhere.
  const theirs = { ...said, ...(driver === getPeopleID() ? summaryOf(RouteDate) : {}) }
  const joined = joinFields({ agreed: known, mine: said, theirs }, 'theirs')
  const manifest = { ...empty, ...inManifest({ ...declaredIn(empty), ...joined }), RouteID }
  // The phone's present truck may be another driver's.
  const row = { ...rowOf(manifest, driver), tractorid: manifest.RouteTracktorID || null }
  const values = Object.values(row)
  return [
    {
      sql: `INSERT INTO manifestupdate (${Object.keys(row).join(', ')}) SELECT ${values.map(() => '?').join(', ')}
        WHERE NOT EXISTS (SELECT 1 FROM manifestupdate WHERE peopleid = ? AND routeid IN (?, ?))`,
      values: [...values, driver, row.routeid, RouteDate],
    },
    agreeIfNew('left', RouteDate, known, driver),
  ]
}

async function store(row: NewRow, day: number): Promise<boolean> {
  const stored = await db.transact([
    {
      sql: 'DELETE FROM manifestupdate WHERE peopleid = ? AND routeid IN (?, ?)',
      values: [row.peopleid, row.routeid, day],
    },
    insertInto('manifestupdate', row),
    ...papersAnew(day, wordIn(row, declaredFor(day))),
    ...agreeFirst(day),
  ])
  return stored.ok
}

type NewRow = Omit<ManifestupdateRow, 'rowid'>

const rowOf = (manifest: Manifest, peopleid = getPeopleID()): NewRow => ({
  peopleid,
  // A day that the server has no id for goes by its start.
  routeid: Number(manifest.RouteID) || manifest.RouteDay,
  tractorid: manifest.RouteTracktorID || routeData.routeTractorID || null,
  trucklicense: manifest.LicensePlate,
  trailerid: manifest.RouteTrailerID[0] ?? 0,
  shippingdoc: manifest.RouteTrackingID,
  trucknumber: manifest.TruckNumber,
  startodometeraobrd: manifest.StartOdometerAOBRD,
  endodometeraobrd: manifest.EndOdometerAOBRD,
  ltetrailernum: manifest.LteTrailerNumber,
  codrivername: manifest.CoDriverName,
  codriverid: manifest.CoDriverID ? String(manifest.CoDriverID) : null,
})

const OWN_ROWS = 'SELECT rowid, * FROM manifestupdate WHERE peopleid = ? ORDER BY rowid'
const waitingRows = () => db.read<ManifestupdateRow>(OWN_ROWS, [getPeopleID()])

/** Undefined where it goes by the carrier's id of a day that the phone doesn't hold yet. */
function dayOf({ routeid }: ManifestupdateRow, days = eldSummaryObj.days): number | undefined {
  const held =
    days.find(({ LogID }) => LogID === routeid) ??
    Object.values(routeData.manifest).find(({ RouteID }) => Number(RouteID) === routeid)
  return held?.RouteDay ?? (routeid > 366 * DAY_UNIX ? routeHere(routeid) : undefined)
}

const wordsIn = (rows: ManifestupdateRow[], days = eldSummaryObj.days): Words[] =>
  rows.flatMap((row) => {
    const day = dayOf(row, days)
    if (!day) return []
    const known = days.find(({ RouteDay }) => RouteDay === day) ?? declaredFor(day)
    return [{ day, copy: wordIn(row, known) }]
  })

/** The driver's last word on past days, while the carrier hasn't heard it. */
export async function waitingWords(days: DaySummary[]): Promise<Words[]> {
  const added = await db.read<{ fld2: string }>(ADDED_TO_PAST)
  return [...wordsIn(await waitingRows(), days), ...added.flatMap(addedIn)]
}

/** Newer than a snapshot is what both had last of the days of which something waits, and what waits. What he had changed by then stays. */
export async function takeUpWaiting(): Promise<void> {
  const { agreed, said } = await ownWords(getPeopleID(), eldSummaryObj.days)
  const past = ({ day }: Words) => day < todayMidnight()
  for (const { day, copy } of agreed.filter(past)) {
    const [mine, known] = [
      declaredFor(day),
      agreedSummaries.agreedDays.find(({ RouteDay }) => RouteDay === day),
    ]
    declare(day, joinFields<Declared>({ agreed: known, mine, theirs: { ...mine, ...copy } }, 'mine'))
  }
  for (const { day, copy } of said.filter(past)) declare(day, copy)
}

/** Of the present day, the route itself knows more. */
const ADDED_TO_PAST = `SELECT fld2 FROM routedetails
  WHERE fld1 IS NOT NULL AND json_valid(routedata) AND fld1 <> json_extract(routedata, '$.RouteDate') ORDER BY rowid`

const wordIn = (row: NewRow, { RouteTrailerID }: Declared): Partial<Declared> => ({
  RouteTractorID: row.tractorid ?? 0,
  RouteTractorLicense: row.trucklicense ?? '',
  RouteTruckNumber: row.trucknumber ?? '',
  // Only the first of them goes to the carrier.
  RouteTrailerID: RouteTrailerID[0] === row.trailerid ? RouteTrailerID : [row.trailerid || 0].filter(Boolean),
  LteTrailerNumber: row.ltetrailernum ?? '',
  CoDriverID: Number(row.codriverid),
  CoDriverName: row.codrivername ?? '',
  RouteTrackingID: row.shippingdoc ?? '',
  StartOdometerAOBRD: row.startodometeraobrd,
  EndOdometerAOBRD: row.endodometeraobrd,
})

/** What the phone knows of these days goes to the carrier once more. */
export async function tellAgain(days: number[]): Promise<void> {
  for (const day of days) {
    declare(day, {})
    await storeManifestRow(routeData.manifest[day])
  }
}

const isOfficeHeard = officeFirst(getELDSummary)

const tellableRows = async () =>
  tellable(await waitingRows(), ({ tractorid, trailerid }) => [tractorid, trailerid])

const manifests = uploader<ManifestupdateRow>({
  async select() {
    const waits = (await tellableRows()).length > 0
    if (!waits || !(await isOfficeHeard()) || !isAllStored()) return []
    const rows = await tellableRows()
    return (await noteSent(wordsIn(rows))) ? rows : []
  },
  send: (row) => request(UPDATE_DAILY_MANIFEST, fieldsOf(row)),
  async acknowledge(row, reply) {
    if (whole(reply.ROUTEID) !== routeHere(row.routeid)) return false
    const deleted = await db.transact([whereUnchanged('DELETE FROM manifestupdate', row)])
    await storeEldSummary(reply)
    return deleted.ok && deleted.value[0].rowsAffected > 0
  },
})

/** Sends what the driver has changed in the manifests of past days. */
export const uploadManifestUpdate = () => manifests.upload()

export const pastManifestsQueue: QueueTable = {
  table: 'manifestupdate',
  name: 'Changes to earlier days',
  upload: uploadManifestUpdate,
  holdsHim: 'for a minute',
  namesMade: ['tractorid', 'trailerid'],
}

const fieldsOf = (row: ManifestupdateRow): Reply => ({
  ROUTEID: routeHere(row.routeid),
  ROUTETRACTORID: row.tractorid ?? 'NULL',
  TRUCKLICENSE: row.trucklicense,
  ROUTETRAILERID: row.trailerid,
  LTETRAILERNUM: row.ltetrailernum,
  SHIPPINGDOC: row.shippingdoc,
  TRUCKNUMBER: row.trucknumber,
  STARTODOMETERAOBRD: row.startodometeraobrd,
  ENDODOMETERAOBRD: row.endodometeraobrd,
  CODRIVERNAME: row.codrivername,
  CODRIVERID: row.codriverid ?? 'NULL',
})
