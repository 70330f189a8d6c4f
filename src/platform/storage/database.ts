import type { Tried } from '../tried.ts'

export type SqlValue = string | number | null
export type SqlRow = Record<string, SqlValue>

export type Statement = {
  sql: string
  values?: readonly SqlValue[]
  /** A test: when this statement finds a row, the whole transaction is given up with `refused`. */
  refuseWhenFound?: true
}

/** Columns that the row doesn't name stay empty. */
export const insertInto = (table: string, row: Partial<SqlRow>): Statement => ({
  sql: `INSERT INTO ${table} (${Object.keys(row).join(', ')}) VALUES (${Object.keys(row).map(() => '?')})`,
  values: Object.values(row).map((value) => value ?? null),
})

export type SqlResult = { rows: SqlRow[]; rowsAffected: number; insertedId: number }
export type SqlFailure = 'refused' | 'failed'

export type Database = {
  /**
   * All of the statements or none of them. Transactions run one at a time, in the order in which they were asked for,
   * over all callers. `failed` tells the engine's code and message.
   */
  transact(statements: readonly Statement[]): Promise<Tried<SqlResult[], SqlFailure>>
}

/**
 * Whether a failure's detail tells of content that can't be read, in SQLite's words or the phone's. A full phone and a file
 * that is in use say something else.
 */
export const isDamage = (detail = '') => /SQLITE_(CORRUPT|NOTADB)|execute 'read'/.test(detail)

export type OpenFailure = 'failed' | 'in use'

export type Databases = {
  /** `in use`: another window of the app holds it. */
  open(name: string): Promise<Tried<Database, OpenFailure>>
  /**
   * From the next start on there is a new one under this name, if this one proves damaged. Its files stay as they are.
   */
  setAside(name: string): Promise<void>
  /** The last one that was set aside, to be read; `missing` where none was. */
  openSetAside(name: string): Promise<Tried<Database, OpenFailure | 'missing'>>
}
