import type { Tried } from '../tried.ts'

export type SqlValue = string | number | null
export type SqlRow = Record<string, SqlValue>

export type Statement = {
  sql: string
  values?: readonly SqlValue[]
  /** Makes the statement a condition: if it finds a row, nothing of the transaction is done, and the answer is 'refused'. */
  refuseWhenFound?: true
}

/** An INSERT of this row. Columns that it doesn't name stay empty. */
export const insertInto = (table: string, row: Partial<SqlRow>): Statement => ({
  sql: `INSERT INTO ${table} (${Object.keys(row).join(', ')}) VALUES (${Object.keys(row).map(() => '?')})`,
  values: Object.values(row).map((value) => value ?? null),
})

export type SqlResult = { rows: SqlRow[]; rowsAffected: number }
export type SqlFailure = 'refused' | 'failed'

export type Database = {
  /**
   * Runs all of the statements or none. Transactions of all callers run one after the other, in the order of the calls. With 'failed' comes
   * the engine's code and message.
   */
  transact(statements: readonly Statement[]): Promise<Tried<SqlResult[], SqlFailure>>
}

/**
 * Whether a failure means that the database's files are damaged, and not that the phone is full or the files are in use.
 * "execute 'read'" stands in a browser's own error for a file that it can't read.
 */
export const isDamage = (detail = '') => /SQLITE_(CORRUPT|NOTADB)|execute 'read'/.test(detail)

export type OpenFailure = 'failed' | 'in use'

export type Databases = {
  /** 'in use': the app is open in another window, which holds the database. */
  open(name: string): Promise<Tried<Database, OpenFailure>>
  /** Tests the database. If it is damaged, the next start begins a new one under this name; the old files stay as they are. */
  setAside(name: string): Promise<void>
}
