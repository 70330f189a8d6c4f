import startSqlite, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { Statement } from '../database.ts'
import { type RunTransaction, sqlEngine } from '../sqlite/engine.ts'
import { done, refused, type Tried } from '../tried.ts'
import { answerInOrder } from './answerInOrder.ts'
import { folderAt } from './fileTree.ts'

const LONGEST_WAIT = 5000

// With a write-ahead log, a write waits for the disk once; with a rollback journal, three times. A short one is read
// through quickly when the app starts after it was killed.
const SETTINGS = `
  PRAGMA locking_mode = exclusive;
  PRAGMA journal_mode = wal;
  PRAGMA wal_autocheckpoint = 100;
`

let transact: RunTransaction = () => refused('failed', 'The database is not open')

/** The first message is the database's name, every later one a transaction. */
answerInOrder<string | readonly Statement[]>((message) =>
  typeof message === 'string' ? open(message) : withTrouble(() => transact(message)),
)

let trouble = ''
const sqlite3ApiConfig = {
  error(...said: unknown[]) {
    trouble = said.join(' ')
  },
}
Object.assign(globalThis, { sqlite3ApiConfig })

/** SQLite calls all trouble with files a "disk I/O error"; the library has heard what the phone said, as "full". */
function withTrouble(run: () => ReturnType<RunTransaction>): ReturnType<RunTransaction> {
  trouble = ''
  const tried = run()
  return tried.ok || !trouble ? tried : refused(tried.why, `${tried.detail}, ${trouble}`)
}

async function open(name: string): Promise<Tried<void, 'failed'>> {
  try {
    const directory = `databases/${name}`
    const [sqlite] = await Promise.all([startSqlite(), testFiles(directory, name)])
    const pool = await takePool(sqlite, name, directory)
    const database = new pool.OpfsSAHPoolDb(`/${name}`)
    database.exec(SETTINGS)
    transact = sqlEngine(sqlite, database)
    return done(undefined)
  } catch (fault) {
    // Frees what it holds of the files, once it has answered.
    setTimeout(close)
    return refused('failed', String(fault))
  }
}

/** How the library marks its files: the path comes first, then a zero; SQLite's own content begins after the mark. */
const MARK = 4096

/** The library empties a file whose mark it can't read, and the driver's log would be gone. */
async function testFiles(directory: string, name: string): Promise<void> {
  const folder = await folderAt(`${directory}/.opaque`, true)
  const files = await Array.fromAsync(folder.values(), (handle) => (handle as FileSystemFileHandle).getFile())
  const full = files.filter(({ size }) => size > MARK)
  const paths = await Promise.all(full.map(async (file) => (await file.slice(0, MARK).text()).split('\0')[0]))

  const [main, ...beside] = ['', '-wal', '-journal'].map((ending) => `/${name}${ending}`)
  const isWhole = paths.every((path) => path === main || beside.includes(path))
  // All of it is in the write-ahead log only as long as nothing is there yet.
  const isCut = paths.includes(beside[0]) && !paths.includes(main)
  if (!isWhole || isCut) throw new Error('A file of the database is damaged')
}

/** Another tab, or a page that was closed a moment ago, may still hold the files. */
async function takePool(sqlite: Sqlite3Static, name: string, directory: string) {
  const options = {
    name,
    directory,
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
