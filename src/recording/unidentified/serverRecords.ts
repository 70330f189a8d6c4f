// Fetches a truck's engine records from the carrier. It has them from all phones, and knows which of them a driver's log explains.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { GET_PERIODIC_DRIVING } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { isSameTruck } from '../../engine/upkeep/readings.ts'
import type { Statement } from '../../platform/storage/database.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'
import { textOf } from '../../server/fields.ts'
import { instant, whole } from '../../server/reader.ts'
import { isUnreached, request } from '../../server/request.ts'

export type Fetched = 'done' | 'not stored' | 'refused' | 'no answer' | 'no network'

/** Stores all records of the reply, or none. */
export async function getMissingDrivingRecsFromServer(
  assetid: number,
  day: number,
  { getAllRecords = false } = {},
): Promise<Fetched> {
  if (!checkConnection()) return 'no network'
  const peopleid = getPeopleID()
  const asked = { ASSETID: assetid, DRIVINGDATE: day, GETALLRECORDS: Number(getAllRecords) }
  const reply = await request(GET_PERIODIC_DRIVING, asked)
  if (!reply.ok) return isUnreached(reply.why) ? 'no answer' : 'refused'
  const records = textOf(reply.value.PERIODIC).split('\r').flatMap(readRecord)
  if (records.length === 0) return 'done'

  const stored = await store(records, day, { peopleid, assetid, vin: textOf(reply.value.VIN) })
  if (!stored.ok) {
    deviceLog(`GET_PERIODIC_DRIVING: Error in transaction: ${stored.why}`)
    return 'not stored'
  }
  deviceLog(`GET_PERIODIC_DRIVING: Transaction Complete for: ${formatDate(day, 'MM-DD-YYYY HH:mm')}`)
  return 'done'
}

type ServerRecord = Pick<PeriodicRow, 'transtime' | 'iosixstr' | 'covered' | 'pluginmfg'>
type Owner = Pick<PeriodicRow, 'peopleid' | 'assetid' | 'vin'>
type Known = Pick<PeriodicRow, 'rowid' | 'assetid' | 'transtime' | 'iosixstr' | 'uploaded'>

/** A line has: person, time, rpm, speed, odometer, hours, latitude, longitude, covered, maker. An unreadable one gives no record. */
function readRecord(line: string): ServerRecord[] {
  const values = line.trim().split(',')
  const [transtime, covered] = [instant(values[1]), whole(values[8])]
  if (transtime === undefined || covered === undefined) return []
  // In the form of the device's records. The five zeros stand for what a device knows from satellites.
  const iosixstr = [...values.slice(2, 8), 0, 0, 0, 0, 0, transtime, 0].join(',')
  return [{ transtime, iosixstr, covered, pluginmfg: whole(values[9]) ?? 0 }]
}

/** 0 if it identifies no record: an engine without an odometer tells 0 all day, and a truck that stands the same one. */
function drivenTo({ iosixstr }: ServerRecord | Known): number {
  const [, kmh, km] = iosixstr.split(',').map(Number)
  return kmh && km
}

async function store(records: ServerRecord[], day: number, owner: Owner) {
  // The records of all drivers: each counts when the truck's unidentified driving is looked for.
  const ofDay = await db.tryRead<Known>(
    'SELECT rowid, assetid, transtime, iosixstr, uploaded FROM periodic WHERE transtime >= ? AND transtime < ? ORDER BY transtime DESC',
    [day, dayDelta(day, 1)],
  )
  if (!ofDay.ok) return ofDay
  const known = ofDay.value.filter(({ assetid }) => isSameTruck(assetid, owner.assetid))
  const byTime = new Map(known.map((row) => [row.transtime, row]))
  const earliestByOdometer = new Map(known.filter(drivenTo).map((row) => [drivenTo(row), row]))
  // Another phone has read them from the truck's device, too, and may have given them its own time.
  const isAtCarrier = ({ assetid, transtime }: Known) =>
    assetid === owner.assetid &&
    records.some((record) => Math.abs(record.transtime - transtime) <= 30 * SECOND)
  return db.transact([
    ...known.filter((row) => !row.uploaded && isAtCarrier(row)).map(countAsSent),
    ...records.flatMap((record) => {
      const twin = byTime.get(record.transtime) ?? earliestByOdometer.get(drivenTo(record))
      if (!twin) return [insert(record, owner)]
      return record.covered ? [cover(twin, record.covered)] : []
    }),
  ])
}

const cover = ({ rowid }: Known, covered: number): Statement => ({
  sql: 'UPDATE periodic SET covered = ? WHERE rowid = ?',
  values: [covered, rowid],
})

const countAsSent = ({ rowid }: Known): Statement => ({
  sql: 'UPDATE periodic SET uploaded = 1 WHERE rowid = ?',
  values: [rowid],
})

/** The record counts as sent. If the device or another fetch has brought it meanwhile, nothing is inserted. */
const insert = (
  { transtime, iosixstr, covered, pluginmfg }: ServerRecord,
  { peopleid, assetid, vin }: Owner,
): Statement => ({
  sql: `INSERT INTO periodic (peopleid, assetid, histtime, transtime, recordtime, iosixstr, firmware, vin, uploaded, covered, pluginmfg)
    SELECT ?1, ?2, ?3, ?3, ?3, ?4, 0, ?5, 1, ?6, ?7
    WHERE NOT EXISTS (SELECT 1 FROM periodic WHERE assetid = ?2 AND transtime = ?3)`,
  values: [peopleid, assetid, transtime, iosixstr, vin, covered, pluginmfg],
})
