// Manifests of past days that the driver has changed: one row a day, until the carrier has it.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { UPDATE_DAILY_MANIFEST } from '../../core/commands.ts'
import type { QueueTable } from '../../core/queues.ts'
import { insertInto } from '../../platform/storage/database.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { type In, type Papers, papersAs, papersIn } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { ManifestupdateRow } from '../../records/rows/route/manifestupdate.ts'
import { sendable } from '../../server/lists/localIDs.ts'
import { whole } from '../../server/reader.ts'
import { type Reply, request } from '../../server/request.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { declare, declaredOn, isSaidStill, papersOf } from '../declared.ts'
import { getELDSummary, storeEldSummary } from '../summaries/daySummaries.ts'
import { takeCarriersIDs } from '../vehicleIDs.ts'
import { noteHeard, noteSent, type PapersOfDay, readWords, saidIn, storedWords, wordsOn } from '../words.ts'
import { officeFirst } from './officeFirst.ts'
import { routeHere } from './routeRows.ts'
import { isAllStored, storeSurely } from './storeSurely.ts'

/** Has the day's manifest wait for the carrier, in place of the row that waited before. */
export function storeManifestRow(day: number): Promise<boolean> {
  const peopleid = getPeopleID()
  return storeSurely(`manifest of ${day}`, async () => {
    if (!(await readWords())) return false
    const row = rowOf(papersOf(day), { peopleid, routeid: Number(routeData.manifest[day]?.RouteID) || day })
    const { ok } = await db.transact([
      {
        sql: 'DELETE FROM manifestupdate WHERE peopleid = ? AND routeid IN (?, ?)',
        values: [peopleid, row.routeid, day],
      },
      insertInto('manifestupdate', row),
      ...storedWords(),
    ])
    if (ok) void uploadManifestUpdate()
    return ok
  })
}

type Row = Omit<ManifestupdateRow, 'rowid'>

/** `routeid` is the id of the day's log at the server, or the day's midnight if it has none. */
const rowOf = (papers: Partial<Papers>, whose: Pick<Row, 'peopleid' | 'routeid'>): Row => {
  const row = papersAs('row', papers) as In<'row'>
  const [tractorid, codriverid] = [row.tractorid || null, row.codriverid ? String(row.codriverid) : null]
  return { ...row, ...whose, tractorid, codriverid }
}

/** Sends the manifests of these days to the carrier once more, as the phone knows them now. */
export async function tellAgain(days: number[]): Promise<void> {
  for (const day of days) {
    declare(day, {})
    await storeManifestRow(day)
  }
}

type Message = PapersOfDay & { row: ManifestupdateRow }

/**
 * Composes the message from what the phone knows now. If it no longer holds the day, it sends what was stored, with what the driver has
 * said since.
 */
function messageOf(row: ManifestupdateRow): Message {
  const day = dayOf(row)
  const stored = papersIn('row', { ...row, codriverid: Number(row.codriverid) } as In<'row'>)
  const papers = { ...stored, ...saidIn(wordsOn(day)), ...declaredOn(day) }
  return { row, day, sent: papersIn('sent', papersAs('sent', papers)) }
}

/** The log day of a row. If the phone doesn't hold that day, only its `routeid` is known. */
function dayOf({ routeid }: ManifestupdateRow): number {
  const held =
    eldSummaryObj.days.find(({ LogID }) => LogID === routeid) ??
    Object.values(routeData.manifest).find(({ RouteID }) => Number(RouteID) === routeid)
  return held?.RouteDay ?? routeHere(routeid)
}

const OWN_ROWS = 'SELECT rowid, * FROM manifestupdate WHERE peopleid = ? ORDER BY rowid'

async function tellableRows(): Promise<Message[]> {
  await takeCarriersIDs()
  const rows = await db.read<ManifestupdateRow>(OWN_ROWS, [getPeopleID()])
  return sendable(rows.map(messageOf), ({ sent }) => [truckOf(sent), sent.trailers?.[0] ?? 0])
}

const isOfficeHeard = officeFirst(getELDSummary)

const manifests = uploader<Message>({
  async select() {
    const waits = (await tellableRows()).length > 0
    if (!waits || !(await isOfficeHeard()) || !isAllStored()) return []
    // Composed anew: the office's answer may have changed what they say.
    const messages = await tellableRows()
    return (await noteSent(messages)) ? messages : []
  },
  send: (message) => request(UPDATE_DAILY_MANIFEST, fieldsOf(message)),
  async acknowledge(message, reply) {
    const { row } = message
    if (whole(reply.ROUTEID) !== routeHere(row.routeid) || !isSaidStill(message)) return false
    await storeEldSummary(reply)
    noteHeard(message)
    const deleted = await db.transact([whereUnchanged('DELETE FROM manifestupdate', row), ...storedWords()])
    return deleted.ok && deleted.value[0].rowsAffected > 0
  },
})

export const uploadManifestUpdate = () => manifests.upload()

export const pastManifestsQueue: QueueTable = {
  table: 'manifestupdate',
  name: 'Changes to earlier days',
  upload: uploadManifestUpdate,
  holdsDriver: 'for a minute',
  localIDsIn: ['tractorid', 'trailerid'],
}

/** A day without a truck is told with the present one. */
const truckOf = ({ truck }: Partial<Papers>) => truck || routeData.routeTractorID

/** So the carrier is told that a day has no truck, or no co-driver. */
const NONE = 'NULL'

const fieldsOf = ({ row, sent }: Message): Reply => ({
  ...papersAs('sent', sent),
  ROUTEID: routeHere(row.routeid),
  ROUTETRACTORID: truckOf(sent) || NONE,
  CODRIVERID: sent.coDriver ? String(sent.coDriver) : NONE,
})
