import startSqlite from '@sqlite.org/sqlite-wasm'
import { sqlEngine } from '../../src/platform/sqlite/engine.ts'
import type { Database, Databases } from '../../src/platform/storage/database.ts'
import { done } from '../../src/platform/tried.ts'

// SQLite loads in real time. Here that is over before a test begins to step its time, which would never end the wait.
const sqlite = await startSqlite()

/** Real SQLite, in memory. Opened again under its name, a database is still the same, as after a restart of the app. */
export function simulatedDatabases(): Databases {
  const opened = new Map<string, Database>()
  return {
    async open(name) {
      const database = opened.get(name) ?? inMemory()
      opened.set(name, database)
      return done(database)
    },
    async setAside(name) {
      opened.delete(name)
    },
  }
}

function inMemory(): Database {
  const transact = sqlEngine(sqlite, new sqlite.oo1.DB(':memory:'))
  return { transact: async (statements) => transact(statements) }
}
