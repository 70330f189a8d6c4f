/*
 * Serves the app's file calls from the browser's private storage and turns their outcomes into
 * values. A call is put in the queue by `inTurn`, and `attempt` wraps it there, so a fault becomes
 * a refusal with a reason instead of a rejection. Paths are resolved by the helpers of
 * `fileTree.ts`, whole files are written through `store`, and appending goes through a worker. The
 * helpers below the returned object don't queue themselves: one that waited for a new turn from
 * within its own turn would wait forever.
 */
import { once } from '../../once.ts'
import type { FileEntry, FileFailure, FilePath, Files } from '../../storage/files.ts'
import { done, refused, type Tried } from '../../tried.ts'
import { turns } from '../../turns.ts'
import { askInOrder } from './askInOrder.ts'
import { fileAt, folderAt, NoRoot, type Place, placeOf, store } from './fileTree.ts'
import { pickFile } from './pickFile.ts'

/** The app's files in the browser's private storage. Calls run one after the other, so each sees what those before it did. */
export function browserFiles(): Files {
  const next = turns()
  const inTurn = <Value>(run: () => Promise<Value>) => next(() => attempt(run))

  return {
    makeFolder: (path) => inTurn(async () => void (await folderAt(path, true))),
    list: (folder) => inTurn(() => list(folder)),
    stat: (path) => inTurn(async () => entryOf(await handleAt(await placeOf(path)))),
    readText: (path) => inTurn(async () => (await fileAt(path)).text()),
    readBytes: (path, from = 0, length = Number.POSITIVE_INFINITY) =>
      inTurn(async () => {
        // `slice` stops at the end of the file, so the default length reads the rest. From 10 with
        // length 5 gives bytes 10 to 14, and only these are loaded.
        const part = (await fileAt(path)).slice(from, from + length)
        return new Uint8Array(await part.arrayBuffer())
      }),
    write: (path, content) => inTurn(() => storeForDriver(path, content as BodyInit)),
    append: (path, content) =>
      inTurn(async () => {
        const added = typeof content === 'string' ? new TextEncoder().encode(content) : content
        const { folder, name } = await placeOf(path, true)
        const ask = await appender()
        const appended = await ask({ file: await folder.getFileHandle(name, { create: true }), added })
        // The worker reports failure as a value. Thrown as an error, its text reaches `reasonOf`
        // like any other fault.
        if (!appended.ok) throw new Error(appended.detail)
      }),
    copy: (from, to) => inTurn(async () => storeForDriver(to, await fileAt(from))),
    move: (from, to) => inTurn(() => move(from, to)),
    remove: (path) =>
      inTurn(async () => {
        const { folder, name } = await placeOf(path)
        await folder.removeEntry(name, { recursive: true })
      }),
    openInOtherApp: (path, mimeType) =>
      inTurn(async () => handOver(new File([await fileAt(path)], nameOf(path), { type: mimeType }))),
    // The choice is made outside the queue, so other calls go on while the driver looks, and no
    // waiting uses up the moment after his tap. Only storing the file takes a turn.
    async letPick(mimeTypes) {
      const file = await pickFile(mimeTypes.join())
      if (!file) return 'cancelled'
      const path: FilePath = `temporary/${file.name}`
      return (await inTurn(() => store(path, file))).ok ? path : 'cancelled'
    },
  }
}

/** What goes to the downloads also reaches the driver's own. */
async function storeForDriver(path: FilePath, content: BodyInit): Promise<void> {
  await store(path, content)
  // Read back from storage, because `content` may be a stream that `store` has already used up.
  if (path.startsWith('downloads/')) handOver(await fileAt(path), { download: true })
}

const nameOf = (path: FilePath) => path.slice(path.lastIndexOf('/') + 1)

async function attempt<Value>(run: () => Promise<Value>): Promise<Tried<Value, FileFailure>> {
  try {
    // Without this `await`, a rejection would pass by the `catch`.
    return done(await run())
  } catch (fault) {
    return refused(reasonOf(fault), String(fault))
  }
}

/** Reads the fault's text, because a worker's fault comes as a text only. */
function reasonOf(fault: unknown): FileFailure {
  // Must come first: a `NoRoot` carries the text of the original fault, which could match one of
  // the names below.
  if (fault instanceof NoRoot) return 'no root'
  if (String(fault).includes('NotFoundError')) return 'missing'
  return String(fault).includes('QuotaExceededError') ? 'full' : 'unreadable'
}

const appender = once(async (ended) =>
  askInOrder(
    (name) => new Worker(new URL('./appendWorker.ts', import.meta.url), { type: 'module', name }),
    ended,
  ),
)

type Handle = FileSystemFileHandle | FileSystemDirectoryHandle

const handleAt = ({ folder, name }: Place): Promise<Handle> =>
  folder.getFileHandle(name).catch((fault) => {
    // A folder under this name gives a mismatch, not a missing entry. Other faults go on to the
    // caller.
    if (fault.name === 'TypeMismatchError') return folder.getDirectoryHandle(name)
    throw fault
  })

async function entryOf(handle: Handle): Promise<FileEntry> {
  if (handle.kind === 'directory') return { name: handle.name, isFolder: true, size: 0, changedAt: 0 }
  const { size, lastModified } = await handle.getFile()
  return { name: handle.name, isFolder: false, size, changedAt: lastModified }
}

async function list(path: FilePath): Promise<FileEntry[]> {
  const folder = await folderAt(path)
  return Promise.all(await Array.fromAsync(folder.values(), entryOf))
}

async function move(from: FilePath, to: FilePath): Promise<void> {
  const [source, target] = [await placeOf(from), await placeOf(to, true)]
  const handle = await handleAt(source)
  if (handle.kind === 'file') return handle.move(target.folder, target.name)

  // A browser can't move a folder, so its files are moved one by one.
  await folderAt(to, true)
  // `list` has returned its whole array before the first entry moves, so the moves don't disturb
  // it. Subfolders take the same path again.
  for (const { name } of await list(from)) await move(`${from}/${name}`, `${to}/${name}`)
  // Not recursive on purpose of the order above: the folder must be empty by now, and if anything
  // is left in it, this fails instead of deleting it.
  await source.folder.removeEntry(source.name)
}

/** Gives the file to another tab, which shows it if it can, or puts it into the driver's downloads. */
function handOver(file: File, { download = false } = {}): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  if (download) link.download = file.name
  else link.target = '_blank'
  link.click()
  // The other tab or the download reads the address only after the click has returned, so it can't
  // be revoked at once.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
