import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { folderAt } from './fileTree.ts'

/** In bytes. The library puts a head of this size before each file's content; it begins with the file's path and a zero. */
const HEAD = 4096
const LONGEST_WAIT = 5000

/** A database that replaces a damaged one gets a directory with a number: "elog", "elog 2", "elog 3". The last one counts. */
const directoryOf = async (name: string) => numbered(name, await countOf(name))

async function countOf(name: string): Promise<number> {
  const folders = await Array.fromAsync((await folderAt('databases', true)).keys())
  return folders.filter((folder) => folder.split(' ')[0] === name).length
}

const numbered = (name: string, count: number) => `databases/${count > 1 ? `${name} ${count}` : name}`

export async function beginNewDirectory(name: string): Promise<void> {
  await folderAt(numbered(name, (await countOf(name)) + 1), true)
}

export const isTaken = (fault: unknown) => (fault as Error).name === 'NoModificationAllowedError'

/** Finds damage that the library doesn't report: a file whose head it can't read is emptied, and the driver's whole log with it. */
export async function testFiles(name: string): Promise<void> {
  const folder = await folderAt(`${await directoryOf(name)}/.opaque`, true)
  const files = await Array.fromAsync(folder.values(), (handle) => (handle as FileSystemFileHandle).getFile())
  const heads = files.filter(({ size }) => size > HEAD).map((file) => file.slice(0, HEAD).text())
  const known = ['', '-wal', '-journal'].map((ending) => `/${name}${ending}`)
  const isKnown = (head: string) => known.includes(head.split('\0')[0])
  if (!(await Promise.all(heads)).every(isKnown))
    throw new Error('SQLITE_CORRUPT: a file of the database is damaged')
}

/** Opens the files for this page alone. It tries for 5 seconds, as another tab, or a page that was just closed, may still hold them. */
export async function takeFiles(sqlite: Sqlite3Static, name: string) {
  const options = {
    name,
    directory: await directoryOf(name),
    // By default the library deletes the database after a failed attempt.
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
    // A random wait: two pages that start together could otherwise take half of the files each, again and again.
    await new Promise((resolve) => setTimeout(resolve, 50 + Math.random() * 200))
  }
}
