// How the records of every device get into their tables.
import { db } from '../config/db.ts'
import { truckOfEngine } from '../config/lookups/whoseEngine.ts'
import { configNumber } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { insertInto, type SqlValue, type Statement } from '../platform/storage/database.ts'
import { tabletPair } from '../records/engine/tabletPair.ts'
import { duty } from '../records/log/duty.ts'
import { DRIVING } from '../records/log/elogRow.ts'
import type { EcuRow } from '../records/rows/engine/ecu.ts'
import type { EnginetransRow } from '../records/rows/engine/enginetrans.ts'
import type { PeriodicRow } from '../records/rows/engine/periodic.ts'

export type Stored = 'stored' | 'known' | 'failed'

export type NewPeriodic = Omit<PeriodicRow, 'rowid' | 'recordtime' | 'uploaded' | 'covered'>
export type NewTransition = Pick<
  EnginetransRow,
  'peopleid' | 'vin' | 'type' | 'assetid' | 'histtime' | 'transtime'
> &
  Partial<Pick<EnginetransRow, 'recordtime' | 'speed' | 'datastream'>>

/** The truck that the device sits in. */
export const truckOfDevice = () => tabletPair.assetID || truckOfEngine()

/** Stores nothing where one of `twins` finds a row. Both happen in one transaction, so nothing comes between. */
export const storePeriodic = (row: NewPeriodic, ...twins: Statement[]) =>
  store('periodic', { ...row, recordtime: Date.now() }, twins)

export const storeTransition = (row: NewTransition, ...twins: Statement[]) =>
  store('enginetrans', { recordtime: Date.now(), ...row }, twins)

/** A row of that truck within so many ms of that time. */
export const periodicNear = ({ assetid, transtime }: NewPeriodic, within: number): Statement => ({
  sql: 'SELECT 1 FROM periodic WHERE assetid = ? AND transtime BETWEEN ? AND ? LIMIT 1',
  values: [assetid, transtime - within, transtime + within],
})

/** Only the agriculture edition keeps samples, and only of an engine that runs or a driver who drives. */
export function storeSample(sample: Omit<EcuRow, 'id'>): void {
  if (!build.agriculture || configNumber('ENABLE_ECU_RECORDING') !== 1) return
  if (sample.rpm > 0 || duty.currentDuty === DRIVING) void store('ecu', sample, [])
}

async function store(table: string, row: Record<string, SqlValue>, twins: Statement[]): Promise<Stored> {
  // Nobody knows the truck yet: a device that keeps its records tells them again.
  if (row.assetid === -1) return 'failed'
  const tests = twins.map((twin): Statement => ({ ...twin, refuseWhenFound: true }))
  const tried = await db.transact([...tests, insertInto(table, row)])
  if (tried.ok) return 'stored'
  return tried.why === 'refused' ? 'known' : 'failed'
}
