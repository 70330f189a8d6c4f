import type { Statement } from '../../platform/storage/database.ts'
import { CERTIFIED, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'
import { IS_WAITING } from './heard.ts'

const COLUMNS = Object.keys({
  peopleid: 0,
  logdate: 0,
  status: 0,
  starttime: 0,
  endtime: 0,
  eventstatus: 0,
  lat: 0,
  lon: 0,
  uploaded: 0,
  city: 0,
  state: 0,
  inspectiontime: 0,
  defects: 0,
  violation: 0,
  reason: 0,
  odometer: 0,
  assetid: 0,
  inspectionassetid: 0,
  resolvedby: 0,
  resolution: 0,
  parts: 0,
  timezone: 0,
  forceoff: 0,
  authority: 0,
  driveodomedit: 0,
  citydist: 0,
} satisfies Record<keyof NewElogRow, 0>) as (keyof NewElogRow)[]

const PLACEHOLDERS = COLUMNS.map(() => '?').join(', ')
const SETTERS = COLUMNS.map((name) => `${name} = ?`).join(', ')
const valuesOf = (row: NewElogRow) => COLUMNS.map((name) => row[name])

/** The driver of rows that were written while nobody was signed in. */
export const NOBODY = -1

type Owner = { driver: number; from: number; to: number; withOwnerless?: boolean }

export const readRows = ({ driver, from, to, withOwnerless }: Owner) => ({
  sql: `SELECT rowid, * FROM elog WHERE peopleid IN (?, ?) AND logdate BETWEEN ? AND ? ORDER BY starttime, rowid`,
  values: [driver, withOwnerless ? NOBODY : driver, from, to],
})

export const insertRow = (row: NewElogRow): Statement => ({
  sql: `INSERT INTO elog (${COLUMNS.join(', ')}) VALUES (${PLACEHOLDERS})`,
  values: valuesOf(row),
})

export const updateRow = (row: ElogRow): Statement => ({
  sql: `UPDATE elog SET ${SETTERS} WHERE rowid = ?`,
  values: [...valuesOf(row), row.rowid],
})

export const deleteRow = ({ rowid }: ElogRow): Statement => ({
  sql: `DELETE FROM elog WHERE rowid = ?`,
  values: [rowid],
})

export const certificationOf = (driver: number, day: number): Statement => ({
  sql: `SELECT 1 FROM elog WHERE peopleid = ? AND logdate = ? AND status = ${CERTIFIED}`,
  values: [driver, day],
})

/** For a larger statement: the log days that a driver has certified. The driver is that statement's first value. */
export const CERTIFIED_DAYS = `SELECT logdate FROM elog WHERE peopleid = ?1 AND status = ${CERTIFIED}`

/** Sends a log day again if none of its rows waits. So the server also hears of a change that has only deleted rows. */
export const queueDay = (driver: number, day: number): Statement => ({
  sql: `UPDATE elog SET uploaded = endtime WHERE peopleid = ?1 AND logdate = ?2
    AND NOT EXISTS (SELECT 1 FROM elog WHERE peopleid = ?1 AND logdate = ?2 AND ${IS_WAITING})`,
  values: [driver, day],
})
