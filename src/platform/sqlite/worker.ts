import startSqlite, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Statement } from '../database.ts'
import { done, refused, type Tried } from '../tried.ts'
import { type RunTransaction, sqlEngine } from './engine.ts'

/** The first message is the database's name, every later one a transaction. Each gets one answer, in order. */
declare const self: {
  onmessage: (event: MessageEvent<string | readonly Statement[]>) => void
  postMessage(answer: Tried<unknown, string>): void
}

const LONGEST_WAIT = 5000

// With a write-ahead log, a write waits for the disk once; with a rollback journal, three times. A short one is read
// through quickly when the app starts after it was killed.
const SETTINGS = `
  PRAGMA locking_mode = exclusive;
  PRAGMA journal_mode = wal;
  PRAGMA wal_autocheckpoint = 100;
`

let transact: RunTransaction = () => refused('failed', 'The database is not open')

self.onmessage = async ({ data }) => {
  self.postMessage(typeof data === 'string' ? await open(data) : transact(data))
}

async function open(name: string): Promise<Tried<void, 'failed'>> {
  try {
    const sqlite = await startSqlite()
    const pool = await takePool(sqlite, name)
    const database = new pool.OpfsSAHPoolDb(`/${name}`)
    database.exec(SETTINGS)
    transact = sqlEngine(sqlite, database)
    return done(undefined)
  } catch (fault) {
    return refused('failed', String(fault))
  }
}

/** Another tab, or a page that was closed a moment ago, may still hold the files. */
async function takePool(sqlite: Sqlite3Static, name: string) {
  const options = {
    name,
    directory: `databases/${name}`,
    // Without this, the library answers a failed attempt by deleting the database.
    preserveOnInitFailure: true,
    forceReinitIfPreviouslyFailed: true,
  }
  const end = Date.now() + LONGEST_WAIT
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(options)
    } catch (fault) {
      const isTaken = (fault as Error).name === 'NoModificationAllowedError'
      if (!isTaken || Date.now() > end) throw fault
    }
    // Two pages that start together must not go on taking half of the files each.
    await new Promise((resolve) => setTimeout(resolve, 50 + Math.random() * 200))
  }
}
