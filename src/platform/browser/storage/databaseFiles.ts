import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { folderAt } from './fileTree.ts'

/** The library marks each file with its path and a zero. SQLite's own content begins after the mark. */
const MARK = 4096
const LONGEST_WAIT = 5000

/** Each that took the place of a damaged one has a number behind the name, and the last one counts. */
async function directoryOf(name: string, added = 0): Promise<string> {
  const folders = await Array.fromAsync((await folderAt('databases', true)).keys())
  const count = folders.filter((folder) => folder.split(' ')[0] === name).length + added
  return `databases/${count > 1 ? `${name} ${count}` : name}`
}

export async function beginNewDirectory(name: string): Promise<void> {
  await folderAt(await directoryOf(name, 1), true)
}

export const isTaken = (fault: unknown) => (fault as Error).name === 'NoModificationAllowedError'

/** The library empties a file whose mark it can't read: the driver's log would be gone. Throws in its stead. */
export async function testFiles(name: string): Promise<void> {
  const folder = await folderAt(`${await directoryOf(name)}/.opaque`, true)
  const files = await Array.fromAsync(folder.values(), (handle) => (handle as FileSystemFileHandle).getFile())
  const full = files.filter(({ size }) => size > MARK)
  const paths = await Promise.all(full.map(async (file) => (await file.slice(0, MARK).text()).split('\0')[0]))

  const [main, log, journal] = ['', '-wal', '-journal'].map((ending) => `/${name}${ending}`)
  const isForeign = paths.some((path) => ![main, log, journal].includes(path))
  // The write-ahead log begins when the database has its first page.
  const isCut = paths.includes(log) && !paths.includes(main)
  if (isForeign || isCut) throw new Error('A file of the database is damaged')
}

/** Another tab, or a page that was closed a moment ago, may still hold them. */
export async function takeFiles(sqlite: Sqlite3Static, name: string) {
  const options = {
    name,
    directory: await directoryOf(name),
    // Without this, the library answers a failed attempt by deleting the database.
    preserveOnInitFailure: true,
    forceReinitIfPreviouslyFailed: true,
  }
  const end = Date.now() + LONGEST_WAIT
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(options)
    } catch (fault) {
      if (!isTaken(fault) || Date.now() > end) throw fault
    }
    // Two pages that start together must not go on taking half of the files each.
    await new Promise((resolve) => setTimeout(resolve, 50 + Math.random() * 200))
  }
}
