/*
 * Keeps a file system in one flat map from full path to content, where a folder is an entry
 * without content. The first name of a path is a root that exists without an entry. The inner
 * functions throw a failure as a plain string, and attempt turns it into a refusal, so the public
 * calls go through it. Writing creates the folders above a file.
 */
import type { FileEntry, FileFailure, FilePath, Files } from '../../src/platform/storage/files.ts'
import { done, refused, type Tried } from '../../src/platform/tried.ts'
import { toBytes } from './line.ts'

/** A file, or a folder, which has no content. */
type Stored = { content?: Uint8Array; changedAt: number }

export type SimulatedFiles = Files & {
  /** While this is set, every call fails for this reason. */
  trouble?: FileFailure
  /** The document that the driver will pick; without one, picking is cancelled. */
  toPick?: { name: string; content: string | Uint8Array }
  handedOver: FilePath[]
}

export function simulatedFiles(): SimulatedFiles {
  const stored = new Map<string, Stored>()

  const files: SimulatedFiles = {
    handedOver: [],
    makeFolder: (path) => attempt(() => makeFolders(parts(path))),
    list: (folder) => attempt(() => list(folder)),
    stat: (path) => attempt(() => entry(parts(path).join('/'), find(path))),
    readText: (path) => attempt(() => new TextDecoder().decode(contentOf(path))),
    // From 2 with length 3 gives bytes 2, 3 and 4. The slice is a copy, so the reader can't change
    // the file.
    readBytes: (path, from = 0, length = Number.POSITIVE_INFINITY) =>
      attempt(() => contentOf(path).slice(from, from + length)),
    // Copied, or later changes to the caller's array would reach the file.
    write: (path, content) => attempt(() => store(path, toBytes(content).slice())),
    append: (path, content) => attempt(() => append(path, toBytes(content))),
    // Both paths then hold the same array. That works because append builds a new one and no
    // content is changed in place.
    copy: (from, to) => attempt(() => store(to, contentOf(from))),
    move: (from, to) => attempt(() => move(from, to)),
    remove: (path) => attempt(() => remove(path)),
    openInOtherApp: (path) =>
      attempt(() => {
        // Called only for its failure: a folder or a missing file isn't handed over.
        contentOf(path)
        files.handedOver.push(path)
      }),
    async letPick() {
      if (!files.toPick) return 'cancelled'
      const path: FilePath = `temporary/${files.toPick.name}`
      await files.write(path, files.toPick.content)
      return path
    },
  }
  return files

  async function attempt<Value>(run: () => Value): Promise<Tried<Value, FileFailure>> {
    if (files.trouble) return refused(files.trouble)
    try {
      return done(run())
    } catch (why) {
      if (why === 'missing' || why === 'unreadable') return refused(why)
      // Anything but the two known failures is a mistake in the program and goes on to the caller.
      throw why
    }
  }

  function find(path: FilePath): Stored {
    const names = parts(path)
    const found = names.length === 1 ? { changedAt: 0 } : stored.get(names.join('/'))
    if (!found) throw 'missing' satisfies FileFailure
    return found
  }

  function contentOf(path: FilePath): Uint8Array {
    const { content } = find(path)
    if (!content) throw 'unreadable' satisfies FileFailure
    return content
  }

  function list(folder: FilePath): FileEntry[] {
    if (find(folder).content) throw 'unreadable' satisfies FileFailure
    const start = `${parts(folder).join('/')}/`
    // In data/ this takes data/a but not data/a/b, which has another slash after the start.
    const inside = [...stored].filter(([path]) => path.startsWith(start) && !path.includes('/', start.length))
    return inside.map(([path, found]) => entry(path, found))
  }

  function store(path: FilePath, content: Uint8Array): void {
    const names = parts(path)
    makeFolders(names.slice(0, -1))
    const there = stored.get(names.join('/'))
    if (names.length === 1 || (there && !there.content)) throw 'unreadable' satisfies FileFailure
    stored.set(names.join('/'), { content, changedAt: Date.now() })
  }

  function append(path: FilePath, added: Uint8Array): void {
    // A missing file counts as empty, so appending creates it. A folder gets this far too, but
    // store refuses it.
    const before = stored.get(parts(path).join('/'))?.content ?? new Uint8Array()
    const content = new Uint8Array(before.length + added.length)
    content.set(before)
    content.set(added, before.length)
    store(path, content)
  }

  function makeFolders(names: string[]): void {
    // Depth 1 is the root, which needs no entry. For data/a/b this makes data/a, then data/a/b.
    for (let depth = 2; depth <= names.length; depth++) {
      const path = names.slice(0, depth).join('/')
      if (stored.get(path)?.content) throw 'unreadable' satisfies FileFailure
      if (!stored.has(path)) stored.set(path, { changedAt: Date.now() })
    }
  }

  function move(from: FilePath, to: FilePath): void {
    const [source, target] = [parts(from).join('/'), parts(to)]
    // Checked first, so that a missing source leaves no new folders behind.
    find(from)
    makeFolders(target.slice(0, -1))
    // Goes over a copy, since entries set during the loop would be visited too: a path moved to
    // itself would never end.
    for (const [path, found] of [...stored]) {
      if (path !== source && !path.startsWith(`${source}/`)) continue
      stored.delete(path)
      // With data/a moved to data/b, data/a/x becomes data/b/x. The time of change stays.
      stored.set(target.join('/') + path.slice(source.length), found)
    }
  }

  function remove(path: FilePath): void {
    find(path)
    const gone = parts(path).join('/')
    for (const other of [...stored.keys()]) {
      if (other === gone || other.startsWith(`${gone}/`)) stored.delete(other)
    }
  }
}

const parts = (path: FilePath) => path.split('/').filter((name) => name !== '')

/**
 * An empty file still has an array as content, so it is a file of size 0 and not a folder.
 */
const entry = (path: string, { content, changedAt }: Stored): FileEntry => ({
  name: path.slice(path.lastIndexOf('/') + 1),
  isFolder: !content,
  size: content?.length ?? 0,
  changedAt,
})
