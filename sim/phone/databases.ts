import startSqlite from '@sqlite.org/sqlite-wasm'
import { sqlEngine } from '../../src/platform/sqlite/engine.ts'
import type { Database, Databases } from '../../src/platform/storage/database.ts'
import { done, refused } from '../../src/platform/tried.ts'

// Waited for here, so that a test with stepped time never meets a wait that only a real clock ends.
const sqlite = await startSqlite()

/** Real SQLite, in memory. A database opened again under its name is the same one, as after a restart of the app. */
export function simulatedDatabases(): Databases {
  const opened = new Map<string, Database>()
  const aside = new Map<string, Database>()
  return {
    async open(name) {
      const database = opened.get(name) ?? inMemory()
      opened.set(name, database)
      return done(database)
    },
    async setAside(name) {
      const database = opened.get(name)
      if (database) aside.set(name, database)
      opened.delete(name)
    },
    async openSetAside(name) {
      const database = aside.get(name)
      return database ? done(database) : refused('missing')
    },
  }
}

function inMemory(): Database {
  const transact = sqlEngine(sqlite, new sqlite.oo1.DB(':memory:'))
  return { transact: async (statements) => transact(statements) }
}
