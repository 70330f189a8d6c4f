import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { done, type Tried } from '../../platform/tried.ts'
import { db } from '../db.ts'
import { TABLES, type Table } from './tables.ts'

const LATEST_DB_VERSION = '3'

/** Changes without which the app can show the log. On a full phone they wait for a later start. */
const CAN_WAIT = /^CREATE INDEX|^ALTER TABLE (?!elog|settings)/

/** The columns of each table that the database has. Its indexes stand here, too, without columns. */
type Found = Map<string, string[]>

/** Creates the tables, or completes an earlier build's. `appReinstalled`: the database was empty, as on a new phone or after a loss. */
export async function createTables(): Promise<Tried<{ appReinstalled: boolean }, 'failed'>> {
  const found = await lookAtSchema()
  if (!found.ok) return found

  const appReinstalled = !found.value.has('dbver')
  const versions = appReinstalled
    ? []
    : await db.read<{ ver: string }>('SELECT ver FROM dbver ORDER BY rowid')
  const missing = missingParts(found.value)
  const made = await db.transact([...missing, ...versionMarks(versions.map(({ ver }) => ver))])
  // On a full phone the app starts all the same, if only the version marks and parts that can wait are missing.
  if (made.ok || missing.every(({ sql }) => CAN_WAIT.test(sql))) return done({ appReinstalled })
  deviceLog(`Create Error: ${made.detail}`, 'always')
  return { ...made, why: 'failed' }
}

async function lookAtSchema(): Promise<Tried<Found, 'failed'>> {
  const found = await db.tryRead<{ name: string; columns: string | null }>(
    `SELECT found.name, group_concat(part.name) AS columns
     FROM sqlite_master found LEFT JOIN pragma_table_info(found.name) part GROUP BY found.name`,
  )
  if (!found.ok) return found
  return done(new Map(found.value.map(({ name, columns }) => [name, columns?.split(',') ?? []])))
}

const missingParts = (found: Found): Statement[] =>
  Object.entries(TABLES)
    .flatMap(([name, table]) => [
      ...missingColumns(name, table, found.get(name)),
      ...missingIndexes(name, table, found),
    ])
    .map((sql) => ({ sql }))

function missingColumns(name: string, { created, added = '' }: Table, columns?: string[]): string[] {
  if (!columns) return [`CREATE TABLE ${name} (${declarations(created, added).join(', ')})`]
  return declarations(added, created)
    .filter((declaration) => !columns.includes(nameOf(declaration)))
    .map((declaration) => `ALTER TABLE ${name} ADD COLUMN ${declaration}`)
}

const missingIndexes = (name: string, { indexes = {} }: Table, found: Found): string[] =>
  Object.entries(indexes)
    .filter(([index]) => !found.has(index))
    .map(([index, columns]) => `CREATE INDEX ${index} ON ${name} (${columns})`)

const nameOf = (declaration: string) => declaration.split(' ')[0]

/** Where both lists name a column, the first one declares it. */
function declarations(first: string, second: string): string[] {
  const all = `${first},${second}`.split(',').map((declaration) => declaration.trim())
  const names = all.map(nameOf)
  return all.filter((declaration, place) => declaration && names.indexOf(nameOf(declaration)) === place)
}

/** `dbver` gets the schema's version at the first start. From the second one on, the app's version stands in a row before it. */
function versionMarks(versions: string[]): Statement[] {
  const wanted = versions.length === 0 ? [LATEST_DB_VERSION] : [build.appVersion, LATEST_DB_VERSION]
  if (wanted.join() === versions.join()) return []
  const marks = wanted.map((ver) => ({ sql: 'INSERT INTO dbver (ver) VALUES (?)', values: [ver] }))
  return [{ sql: 'DELETE FROM dbver' }, ...marks]
}
