import type { SqlValue, Statement } from '../../platform/storage/database.ts'
import type { AssetlogRow } from '../../records/rows/inspection/assetlog.ts'

export type VehicleRecord = Partial<Record<Exclude<keyof AssetlogRow, 'rowid'>, SqlValue>>

/** It waits for the carrier from then on. */
export function insertRecord(record: VehicleRecord): Statement {
  const columns = Object.keys(record)
  return {
    sql: `INSERT INTO assetlog (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    values: Object.values(record),
  }
}
