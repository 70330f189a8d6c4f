import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlFailure, SqlResult, SqlRow, SqlValue, Statement } from '../storage/database.ts'
import { done, refused, type Tried } from '../tried.ts'

/** Rows are read with the functions of the wasm module itself: the library's own take five times as long. */
type Wasm = {
  sqlite3_step(statement: number): number
  sqlite3_reset(statement: number): number
  sqlite3_clear_bindings(statement: number): number
  sqlite3_column_type(statement: number, column: number): number
  sqlite3_column_double(statement: number, column: number): number
  sqlite3_column_text(statement: number, column: number): number
  sqlite3_column_bytes(statement: number, column: number): number
  sqlite3_stmt_status(statement: number, what: number, reset: number): number
  sqlite3_total_changes(database: number): number
}

type Kept = { statement: PreparedStatement; placeholders: number; columns: string[]; preparedAnew: number }

const MOST_KEPT = 400
const utf8 = new TextDecoder()

export type RunTransaction = (statements: readonly Statement[]) => Tried<SqlResult[], SqlFailure>

/** Runs transactions on a connection that no other code may use. */
export function sqlEngine({ capi, wasm }: Sqlite3Static, database: Database): RunTransaction {
  const sqlite = wasm.exports as unknown as Wasm
  const connection = Number(database.pointer)
  const kept = new Map<string, Kept>()

  return (statements) => {
    // A single statement needs no BEGIN: SQLite runs it as a transaction of its own.
    const grouped = statements.length > 1
    try {
      if (grouped) execute('BEGIN')
      const results: SqlResult[] = []
      for (const { sql, values, refuseWhenFound } of statements) {
        const result = execute(sql, values)
        if (refuseWhenFound && result.rows.length > 0) {
          rollBack()
          return refused('refused')
        }
        results.push(result)
      }
      if (grouped) execute('COMMIT')
      return done(results)
    } catch (fault) {
      rollBack()
      return refused('failed', (fault as Error).message)
    }
  }

  function rollBack(): void {
    // After some errors, as on a full phone, SQLite has ended the transaction itself.
    if (!capi.sqlite3_get_autocommit(connection)) execute('ROLLBACK')
  }

  function execute(sql: string, values: readonly SqlValue[] = []): SqlResult {
    const prepared = prepare(sql)
    const statement = Number(prepared.statement.pointer)
    const changesBefore = sqlite.sqlite3_total_changes(connection)
    try {
      if (values.length !== prepared.placeholders) {
        throw new Error(`${values.length} values for ${prepared.placeholders} placeholders`)
      }
      if (values.length > 0) prepared.statement.bind([...values])
      const rows = readRows(prepared, statement)
      return { rows, rowsAffected: sqlite.sqlite3_total_changes(connection) - changesBefore }
    } finally {
      sqlite.sqlite3_reset(statement)
      sqlite.sqlite3_clear_bindings(statement)
    }
  }

  function prepare(sql: string): Kept {
    const known = kept.get(sql)
    if (known) return known
    if (kept.size >= MOST_KEPT) forgetAll()

    const statement = database.prepare(sql)
    // SQLite would run only the first statement of a text, and ignore the rest.
    if (capi.sqlite3_sql(statement.pointer!)!.length < sql.trim().length) {
      statement.finalize()
      throw new Error('More than one statement')
    }
    const prepared = { statement, placeholders: statement.parameterCount, columns: [], preparedAnew: -1 }
    kept.set(sql, prepared)
    return prepared
  }

  function forgetAll(): void {
    for (const { statement } of kept.values()) statement.finalize()
    kept.clear()
  }

  function readRows(prepared: Kept, statement: number): SqlRow[] {
    const rows: SqlRow[] = []
    let step = sqlite.sqlite3_step(statement)
    if (step === capi.SQLITE_ROW) readColumns(prepared, statement)
    for (; step === capi.SQLITE_ROW; step = sqlite.sqlite3_step(statement)) {
      const row: SqlRow = {}
      prepared.columns.forEach((name, column) => {
        row[name] = readValue(statement, column)
      })
      rows.push(row)
    }
    if (step !== capi.SQLITE_DONE) database.checkRc(step)
    return rows
  }

  /** Reads the column names again if a table has changed: `*` may mean other columns then. SQLite counts how often that was the case. */
  function readColumns(prepared: Kept, statement: number): void {
    const times = sqlite.sqlite3_stmt_status(statement, capi.SQLITE_STMTSTATUS_REPREPARE, 0)
    if (times === prepared.preparedAnew) return
    prepared.columns = prepared.statement.getColumnNames()
    prepared.preparedAnew = times
  }

  function readValue(statement: number, column: number): SqlValue {
    const type = sqlite.sqlite3_column_type(statement, column)
    if (type === capi.SQLITE_NULL) return null
    if (type !== capi.SQLITE_TEXT) return sqlite.sqlite3_column_double(statement, column)
    const start = sqlite.sqlite3_column_text(statement, column)
    const length = sqlite.sqlite3_column_bytes(statement, column)
    return utf8.decode(wasm.heap8u().subarray(start, start + length))
  }
}
