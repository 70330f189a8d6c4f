import startSqlite from '@sqlite.org/sqlite-wasm'
import { type RunTransaction, sqlEngine } from '../../sqlite/engine.ts'
import type { OpenFailure, Statement } from '../../storage/database.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { answerInOrder } from './answerInOrder.ts'
import { isTaken, takeFiles, testFiles } from './databaseFiles.ts'

// With a write-ahead log, a write waits for the disk once; with a rollback journal, three times. The log is kept short (100 pages),
// because the app reads all of it when it starts after a kill.
const SETTINGS = `
  PRAGMA locking_mode = exclusive;
  PRAGMA journal_mode = wal;
  PRAGMA wal_autocheckpoint = 100;
`

/** The phone's last error in its own words. SQLite calls each a "disk I/O error", even that the phone is full. */
let trouble = ''
const sqlite3ApiConfig = {
  error(...said: unknown[]) {
    trouble = said.join(' ')
  },
}
Object.assign(globalThis, { sqlite3ApiConfig })

/**
 * The library begins with a trial: it makes a file and removes it, to tell browsers that are too old for this app anyway. A full phone can't
 * make one, and must open its log all the same.
 */
function skipTrial(): void {
  const folders = FileSystemDirectoryHandle.prototype
  const { getFileHandle, removeEntry } = folders
  const isTrial = (name: string) => name.startsWith('.opfs-sahpool-sync-check-')
  const passed = { createSyncAccessHandle: async () => ({ close: () => undefined }) }
  Object.assign(folders, {
    async getFileHandle(this: FileSystemDirectoryHandle, name: string, options?: FileSystemGetFileOptions) {
      return isTrial(name) ? passed : getFileHandle.call(this, name, options)
    },
    async removeEntry(this: FileSystemDirectoryHandle, name: string, options?: FileSystemRemoveOptions) {
      if (!isTrial(name)) await removeEntry.call(this, name, options)
    },
  })
}
skipTrial()

// Begins before a database is asked for, because it takes longer than all the rest.
const starting = startSqlite()
let run: RunTransaction = () => refused('failed', 'The database is not open')

/** The first message names the database; every later one is a transaction. */
answerInOrder<string | readonly Statement[]>((message) =>
  typeof message === 'string' ? open(message) : transact(message),
)

async function open(name: string): Promise<Tried<void, OpenFailure>> {
  try {
    const [sqlite] = await Promise.all([starting, testFiles(name)])
    const { OpfsSAHPoolDb } = await takeFiles(sqlite, name)
    const database = new OpfsSAHPoolDb(`/${name}`)
    database.exec(SETTINGS)
    run = sqlEngine(sqlite, database)
    return done(undefined)
  } catch (fault) {
    // The worker ends, which frees the files, but not before it has answered.
    setTimeout(close)
    return refused(isTaken(fault) ? 'in use' : 'failed', `${fault}, ${trouble}`)
  }
}

function transact(statements: readonly Statement[]): ReturnType<RunTransaction> {
  trouble = ''
  const tried = run(statements)
  return tried.ok || !trouble ? tried : refused(tried.why, `${tried.detail}, ${trouble}`)
}
