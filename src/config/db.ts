import { deviceLog } from '../core/deviceLog.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/units.ts'
import type { Database, SqlFailure, SqlResult, SqlValue, Statement } from '../platform/database.ts'
import { phone } from '../platform/phone.ts'
import { done, refused, type Tried } from '../platform/tried.ts'

type Values = readonly SqlValue[]

/** Since when nothing could be stored, in ms; 0 while the database takes what it is given. */
export let unableToRecordData = 0

/** The database has refused everything for more than two minutes: an ELD malfunction. Told again at every failure. */
export const databaseKeepsFailing = signal()

let database: Database | undefined

/** Once per run, before any statement. It can be tried again. */
export async function openKVDDatabase(): Promise<Tried<void, 'failed'>> {
  const opened = await phone.databases.open('kavrindb')
  if (!opened.ok) return opened
  database = opened.value
  return done(undefined)
}

/** Statements run one after the other, over all callers: nobody waits for an earlier one before the next. */
export const db = {
  /** No rows when the read fails. */
  async read<Row>(sql: string, values?: Values): Promise<Row[]> {
    const tried = await db.tryRead<Row>(sql, values)
    return tried.ok ? tried.value : []
  },

  /** Where "nothing there" must not be mistaken for "not readable". */
  async tryRead<Row>(sql: string, values?: Values): Promise<Tried<Row[], 'failed'>> {
    const tried = await db.write(sql, values)
    return tried.ok ? done(tried.value.rows as Row[]) : tried
  },

  async write(sql: string, values?: Values): Promise<Tried<SqlResult, 'failed'>> {
    const tried = await db.transact([{ sql, values }])
    return tried.ok ? done(tried.value[0]) : refused('failed', tried.detail)
  },

  /** The same statement for each of the rows: for all of them, or for none. */
  writeAll: (sql: string, rowsOfValues: Values[]): Promise<Tried<SqlResult[], SqlFailure>> =>
    db.transact(rowsOfValues.map((values) => ({ sql, values }))),

  /** All of the statements, or none of them. Done once it is stored. */
  async transact(statements: readonly Statement[]): Promise<Tried<SqlResult[], SqlFailure>> {
    if (statements.length === 0) return done([])
    const tried = database ? await database.transact(statements) : refused('failed', 'not open')
    if (tried.ok || tried.why === 'refused') unableToRecordData = 0
    else noteFailure(statements, tried.detail)
    return tried
  },
}

export type DBResult<Row, Param> =
  | {
      return: true
      tx: 0
      param: Param
      sql: string
      nowVal: number
      results: { rows: Row[]; rowsAffected: number }
    }
  | { return: false; tx: -1; param: Param; sql: string; err: string }

/** One statement, for a caller who wants its own `param` back with the outcome. */
export async function exeDBSQL<Row, Param = undefined>(
  sql: string,
  param?: Param,
  values?: Values,
): Promise<DBResult<Row, Param | undefined>> {
  const nowVal = Date.now()
  const tried = await db.write(sql, values)
  if (!tried.ok) return { return: false, tx: -1, param, sql, err: tried.detail ?? '' }
  const { rows, rowsAffected } = tried.value
  return { return: true, tx: 0, param, sql, nowVal, results: { rows: rows as Row[], rowsAffected } }
}

function noteFailure(statements: readonly Statement[], detail = ''): void {
  for (const { sql } of statements.slice(0, 1)) deviceLog(`appDB.exeDBSQL Failed ${sql}`)
  deviceLog(`appDB.exeDBSQL Transaction Failed (${detail})`)
  if (unableToRecordData === 0) unableToRecordData = Date.now()
  else if (Date.now() - unableToRecordData > 2 * MINUTE) databaseKeepsFailing.emit()
}
