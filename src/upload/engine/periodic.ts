import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { SEND_PERIODIC_DATA } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { setToMidnightTz } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { getMissingDrivingRecsFromServer } from '../../recording/unidentified/serverRecords.ts'
import { hearing } from '../../records/engine/engineHeard.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'
import { listOf } from '../../server/fields.ts'
import { getEditionAPI } from '../../server/hosts/addresses.ts'
import { instant } from '../../server/reader.ts'
import { isUnreached, type Reply, request } from '../../server/request.ts'
import { type Uploader, uploader } from '../../server/uploader.ts'
import { batchOf, batchSize, changeSent, lineOf, ofNamedTrucks, storedOf, truckFields } from './lines.ts'

type Periodic = Omit<PeriodicRow, 'histtime' | 'uploaded' | 'covered'>

/** This query uses the index on `uploaded` and `transtime`, as the table holds half a year of records. */
const WAITING = `SELECT rowid, recordtime, firmware, assetid, transtime, vin, iosixstr, pluginmfg, peopleid FROM periodic
  WHERE uploaded = 0 AND transtime <> -1`

const size = batchSize({ first: 200, least: 20, most: 200, step: 10 })

const periodic: Uploader = uploader<Periodic[]>({
  spacing: () => MINUTE,
  async select() {
    deviceLog('GO upload Periodic records')
    const rows = await nextRows()
    if (rows.length === 0) periodic.clearSpacing()
    return batchOf(rows)
  },
  send(rows) {
    const fields = { ...truckFields(rows), PEOPLEID: rows.at(-1)?.peopleid, DATAREC: rows.map(periodicLine) }
    return request(SEND_PERIODIC_DATA, fields, { url: getEditionAPI() })
  },
  acknowledge,
  failed({ why, detail = '' }) {
    if (!isUnreached(why)) return
    deviceLog(`[js] Failed sending periodic records ${why} ${detail}`)
    size.shrink()
    periodic.clearSpacing()
  },
  goesOn: ({ acknowledged }) => acknowledged > 0,
})

function readWaiting(): Promise<Periodic[]> {
  const { isNamed, refused } = ofNamedTrucks()
  const sql = `${WAITING} AND ${isNamed} ORDER BY transtime LIMIT ?`
  return db.read<Periodic>(sql, [...refused, size.rows()])
}

/** Two phones of a team that ask the carrier at the same time would both send what it lacks. So each has a part of the minute for that. */
function isOwnTurn(): boolean {
  const { routeCoDriverID } = routeData
  const begin = getPeopleID() < routeCoDriverID ? 0 : 30 * SECOND
  return routeCoDriverID <= 0 || (Date.now() - begin) % MINUTE < 15 * SECOND
}

/**
 * The device gives its records to each phone that links to it. What it made before this link, a co-driver's phone, the next driver's or the
 * driver's other one may have sent meanwhile: the carrier knows. Until it has answered, these records wait.
 */
async function nextRows(): Promise<Periodic[]> {
  const rows = await readWaiting()
  const isOwn = ({ transtime }: Periodic) => hearing.road && transtime >= hearing.linkedAt
  const days = new Map(
    rows
      .filter((row) => !isOwn(row))
      .map(({ assetid, transtime }) => [assetid, setToMidnightTz(transtime)] as const)
      .map((day) => [String(day), day]),
  )
  if (days.size === 0) return rows
  while (!isOwnTurn()) await wait(SECOND)
  const ask = ([truck, day]: readonly [number, number]) =>
    getMissingDrivingRecsFromServer(truck, day, { getAllRecords: true })
  const answers = await Promise.all([...days.values()].map(ask))
  if (answers.some((answer) => answer !== 'done' && answer !== 'refused')) return rows.filter(isOwn)
  const waiting = new Set((await readWaiting()).map(({ rowid }) => rowid))
  const left = rows.filter(({ rowid }) => waiting.has(rowid))
  return left.length > 0 ? left : nextRows()
}

/** Sends the engine device's records, oldest first, batch after batch while they arrive. */
export const uploadPeriodicRecords: Uploader['upload'] = (options) => periodic.upload(options)

/** The number of fields that an older device sends. It leaves out the last one, the voltage. */
const WITHOUT_VOLTAGE = 13

function periodicLine({
  recordtime,
  firmware,
  assetid,
  transtime,
  vin,
  iosixstr,
  pluginmfg,
}: Periodic): string {
  const text = String(iosixstr).split(',').length === WITHOUT_VOLTAGE ? `${iosixstr},NULL` : iosixstr
  return lineOf([recordtime, firmware, assetid, transtime, vin, text, pluginmfg], ',')
}

function acknowledge(rows: Periodic[], reply: Reply): Promise<boolean> {
  size.grow()
  const stored = storedOf(rows, 'recordtime', reply)
  deviceLog(`Remove Periodic record ${stored.map(({ recordtime }) => recordtime).join(', ')}`)
  for (const entry of listOf(reply.RECORDTIME))
    if (!instant(entry)) deviceLog(`Failed sending periodic record ${entry} to cloud`)
  return changeSent('UPDATE periodic SET uploaded = 1', stored)
}
