// How the records of every device get into their tables.
import { db } from '../config/db.ts'
import { truckOfEngine, truckOfStored } from '../config/lookups/whoseEngine.ts'
import { configNumber } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { KM_CONV, MINUTE } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import { insertInto, type SqlValue, type Statement } from '../platform/storage/database.ts'
import { hearing } from '../records/engine/engineHeard.ts'
import { obdData } from '../records/engine/obdData.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import { isTeamToday, routeData } from '../records/route/routeData.ts'
import type { EcuRow } from '../records/rows/engine/ecu.ts'
import type { EnginetransRow } from '../records/rows/engine/enginetrans.ts'
import { APPS_OWN_ROW, IS_MOVING, type PeriodicRow } from '../records/rows/engine/periodic.ts'

export type Stored = 'stored' | 'known' | 'failed'

export type NewPeriodic = Omit<PeriodicRow, 'rowid' | 'recordtime' | 'uploaded' | 'covered'>
export type NewTransition = Pick<
  EnginetransRow,
  'peopleid' | 'vin' | 'type' | 'assetid' | 'histtime' | 'transtime'
> &
  Partial<Pick<EnginetransRow, 'recordtime' | 'speed' | 'datastream'>>

export const truckOfDevice = () => tabletPair.assetID || truckOfEngine()

/** The truck of a record that the device has stored; 0 if it was moved since, and nobody can tell any more in which truck it made the record. */
export function truckOfRecord(vin = '', km = 0): number {
  const truck = tabletPair.assetID || truckOfStored({ vin, miles: km / KM_CONV })
  if (truck !== -1 || truckOfDevice() === -1) return truck
  deviceLog(`No truck for a record of ${vin} at ${km} km`, 'always')
  return 0
}

/** What the linked engine's records have in common. */
export const engineRow = (at: number, assetid = truckOfDevice()) => ({
  peopleid: getPeopleID(),
  assetid,
  vin: obdData.lastVIN,
  histtime: at,
  transtime: at,
})

/**
 * `twins`: queries that look for the same record. If one of them finds a row, nothing is stored, and the outcome is `known`. Query and
 * insert are one transaction, so a record that comes twice at once is stored once.
 */
export const storePeriodic = (row: NewPeriodic, ...twins: Statement[]) =>
  store('periodic', { ...row, recordtime: Date.now() }, twins)

export const storeTransition = (row: NewTransition, ...twins: Statement[]) =>
  store('enginetrans', { recordtime: Date.now(), ...row }, twins)

/**
 * A device over Bluetooth serial keeps no records, so the app does: for the driver's log and its own list of unidentified driving, and not for
 * the carrier. In a team the other one may drive, and this phone would know only a part of that.
 */
function storeHeard(iosixstr: string, truck?: number): void {
  if (hearing.road !== 'Bluetooth serial' || isTeamToday()) return
  const row = { ...engineRow(Date.now(), truck), iosixstr, uploaded: 1, pluginmfg: APPS_OWN_ROW }
  void store('periodic', { ...row, recordtime: Date.now() }, [])
}

const lastOdometer = record(() => ({ at: 0 }))

/** Call it for each odometer of the route's truck. One a minute is kept to correct the log, and none by a clock that is behind it. */
export function recordOdometer(miles: number): void {
  if (!isDue(lastOdometer.at, MINUTE) || Date.now() < configNumber('NEWEST_LOG_MINUTE')) return
  lastOdometer.at = Date.now()
  storeHeard(`,,${Math.round(miles * KM_CONV)},${obdData.currEngineHours || ''}`, routeData.routeTractorID)
}

/** The clock had run ahead: what was heard then moves back by `aheadBy`. */
export function dateBackHeard(aheadBy: number) {
  const sql = 'UPDATE periodic SET transtime = transtime - ? WHERE transtime > ? AND pluginmfg = ?'
  return db.write(sql, [aheadBy, Date.now(), APPS_OWN_ROW])
}

/** The truck moves, and nobody's log tells it. */
export const recordUntoldMotion = () =>
  storeHeard(`${obdData.lastTruckRpm},${Math.ceil(obdData.rawSpeed * KM_CONV)}`)

/**
 * Stores the records of a truck that has moved on from `from` to `until`, while nobody heard it. False if the app itself hasn't seen it move beside the log
 * just before or since.
 */
export async function recordUnheardMotion(from: number, until: number): Promise<boolean> {
  const sql = `SELECT * FROM periodic WHERE transtime BETWEEN ? AND ? AND pluginmfg = ? AND ${IS_MOVING}`
  const last = (await db.read<PeriodicRow>(sql, [from - MINUTE / 2 + 1, Date.now(), APPS_OWN_ROW])).at(-1)
  if (!last) return false
  const { rowid: _, ...row } = last
  for (let at = from; at < until; at += MINUTE)
    await store('periodic', { ...row, histtime: at, transtime: at }, [])
  return true
}

/** Finds a row of the same truck whose time differs by no more than `within` ms. */
export const periodicNear = ({ assetid, transtime }: NewPeriodic, within: number): Statement => ({
  sql: 'SELECT 1 FROM periodic WHERE assetid = ? AND transtime BETWEEN ? AND ? LIMIT 1',
  values: [assetid, transtime - within, transtime + within],
})

/** Only the agriculture edition keeps samples, and only while the engine runs or the driver drives. */
export function storeSample(sample: Omit<EcuRow, 'id'>): void {
  if (!build.agriculture || configNumber('ENABLE_ECU_RECORDING') !== 1) return
  if (sample.rpm > 0 || duty.currentDuty === DRIVING) void store('ecu', sample, [])
}

async function store(table: string, row: Record<string, SqlValue>, twins: Statement[]): Promise<Stored> {
  // Nobody knows yet in which truck the device sits. It keeps the record, and sends it again later.
  if (row.assetid === -1) return 'failed'
  const tests = twins.map((twin): Statement => ({ ...twin, refuseWhenFound: true }))
  const tried = await db.transact([...tests, insertInto(table, row)])
  if (tried.ok) return 'stored'
  return tried.why === 'refused' ? 'known' : 'failed'
}
