import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { folderAt } from './fileTree.ts'

/** In bytes. The library puts a head of this size before each file's content; it begins with the file's path and a zero. */
const MARK = 4096
const LONGEST_WAIT = 5000

/** The files of a database. Without `directory`, the newest ones of that name. */
export type DatabaseFiles = { name: string; directory?: string }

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

export async function directoryBefore(name: string): Promise<string | undefined> {
  const count = await countOf(name)
  return count > 1 ? numbered(name, count - 1) : undefined
}

export const isTaken = (fault: unknown) => (fault as Error).name === 'NoModificationAllowedError'

/**
 * Finds damage that SQLite and its library don't report. A file whose head the library can't read is emptied, and the driver's whole log
 * with it. A write-ahead log whose head SQLite can't read counts as empty, and the driver's last hours would be lost.
 */
export async function testFiles({ name, directory }: DatabaseFiles): Promise<void> {
  const folder = await folderAt(`${directory ?? (await directoryOf(name))}/.opaque`, true)
  const files = await Array.fromAsync(folder.values(), (handle) => (handle as FileSystemFileHandle).getFile())
  const full = files.filter(({ size }) => size > MARK)
  const heads = await Promise.all(full.map((file) => file.slice(0, MARK + LOG_HEAD).arrayBuffer()))
  const paths = heads.map((head) => new TextDecoder().decode(head.slice(0, MARK)).split('\0')[0])

  const [main, log, journal] = ['', '-wal', '-journal'].map((ending) => `/${name}${ending}`)
  const isForeign = paths.some((path) => ![main, log, journal].includes(path))
  // A write-ahead log can't exist before the database has its first page.
  const isCut = paths.includes(log) && !paths.includes(main)
  const isHeadless = paths.some((path, place) => path === log && !isLogHead(heads[place].slice(MARK)))
  if (isForeign || isCut || isHeadless) throw new Error('SQLITE_CORRUPT: a file of the database is damaged')
}

const LOG_HEAD = 32

/** The head of a write-ahead log has eight numbers. The first tells the byte order of those that are summed; the last two are the sums. */
function isLogHead(head: ArrayBuffer): boolean {
  if (head.byteLength < LOG_HEAD) return false
  const view = new DataView(head)
  const isLittle = view.getUint32(0) === 0x377f0682
  let [first, second] = [0, 0]
  for (let at = 0; at < 24; at += 8) {
    first = (first + view.getUint32(at, isLittle) + second) >>> 0
    second = (second + view.getUint32(at + 4, isLittle) + first) >>> 0
  }
  return (
    (isLittle || view.getUint32(0) === 0x377f0683) &&
    first === view.getUint32(24) &&
    second === view.getUint32(28)
  )
}

/** Opens the files for this page alone. It tries for 5 seconds, as another tab, or a page that was just closed, may still hold them. */
export async function takeFiles(sqlite: Sqlite3Static, { name, directory }: DatabaseFiles) {
  const options = {
    name,
    directory: directory ?? (await directoryOf(name)),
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
