import { deviceLog } from '../core/deviceLog.ts'
import { signal } from '../core/signal.ts'
import { MINUTE } from '../core/text/units.ts'
import { isDue } from '../core/time/timeSince.ts'
import { phone } from '../platform/phone.ts'
import {
  type Database,
  isDamage,
  type OpenFailure,
  type SqlFailure,
  type SqlResult,
  type SqlValue,
  type Statement,
} from '../platform/storage/database.ts'
import { done, refused, type Tried } from '../platform/tried.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { DATABASE } from './database/databaseName.ts'
import { diagnostics } from './facts/diagnostics.ts'

type Values = readonly SqlValue[]

/** An ELD malfunction: for more than two minutes, nothing could be stored. It is told once, and again only after something was stored. */
export const databaseKeepsFailing = signal()

/** A statement has met damage in the database. Damage in the log is found within the hour, as the hourly backup reads all of it. */
export const damageFound = signal()

/** The statements that have just changed rows. Who shows one of their tables reads it again. */
export const stored = signal<readonly Statement[]>()

let database: Database | undefined
/** The `unableToRecordData` of which `databaseKeepsFailing` has told last. */
let toldSince = 0

/** Call it once per run, before any statement. If it fails, it can be tried again. */
export async function openKVDDatabase(): Promise<Tried<void, OpenFailure>> {
  const opened = await phone.databases.open(DATABASE)
  if (!opened.ok) return opened
  database = opened.value
  return done(undefined)
}

/** Statements of all callers run one after the other, in the order of the calls. No caller needs to await one before the next. */
export const db = {
  /** No rows when the read fails. */
  async read<Row>(sql: string, values?: Values): Promise<Row[]> {
    const tried = await db.tryRead<Row>(sql, values)
    return tried.ok ? tried.value : []
  },

  /** For callers that must tell an empty table from an unreadable one. */
  async tryRead<Row>(sql: string, values?: Values): Promise<Tried<Row[], 'failed'>> {
    const tried = await db.write(sql, values)
    return tried.ok ? done(tried.value.rows as Row[]) : tried
  },

  async write(sql: string, values?: Values): Promise<Tried<SqlResult, 'failed'>> {
    const tried = await db.transact([{ sql, values }])
    return tried.ok ? done(tried.value[0]) : refused('failed', tried.detail)
  },

  /** Runs the same statement for each of the rows. If one fails, none is stored. */
  writeAll: (sql: string, rowsOfValues: Values[]): Promise<Tried<SqlResult[], SqlFailure>> =>
    db.transact(rowsOfValues.map((values) => ({ sql, values }))),

  /** Runs all of the statements, or none of them. It resolves when they are stored. */
  async transact(statements: readonly Statement[]): Promise<Tried<SqlResult[], SqlFailure>> {
    if (statements.length === 0) return done([])
    const submitted = Date.now()
    const tried = database
      ? await database.transact(statements)
      : refused('failed', 'The database is not open')
    if (!tried.ok && tried.why === 'failed') noteFailure(statements, tried.detail)
    // A read that succeeds doesn't end the malfunction: a full phone can still be read.
    if (tried.ok && tried.value.some(({ rowsAffected }) => rowsAffected > 0)) {
      malfunctions.unableToRecordData = 0
      stored.emit(statements)
    }
    if (tried.ok && diagnostics.showAppDiagnostics >= 2) logPassed(statements, tried.value, submitted)
    return tried
  },
}

/** Logs no bound values, as they may be secret. */
function logPassed(statements: readonly Statement[], results: SqlResult[], submitted: number): void {
  const took = `${Date.now() - submitted}, ${submitted}`
  statements.forEach(({ sql }, place) => {
    const { rows, rowsAffected } = results[place]
    deviceLog(`appDB.exeDBSQL passed (${took}) aff=${rowsAffected}, cnt=${rows.length}, ${sql}`)
  })
}

function noteFailure(statements: readonly Statement[], detail = ''): void {
  if (statements.length === 1) deviceLog(`appDB.exeDBSQL Failed ${statements[0].sql}`)
  deviceLog(`appDB.exeDBSQL Transaction Failed (${detail})`)
  if (isDamage(detail)) damageFound.emit()
  const since = malfunctions.unableToRecordData
  if (since === 0) malfunctions.unableToRecordData = Date.now()
  else if (isDue(since, 2 * MINUTE) && since !== toldSince) {
    toldSince = since
    databaseKeepsFailing.emit()
  }
}
