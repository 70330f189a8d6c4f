import type { FilePath } from '../../storage/files.ts'

/** TypeScript doesn't know these for a page. */
declare global {
  interface FileSystemFileHandle {
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>
    /** Works in a worker only. */
    createSyncAccessHandle(): Promise<{
      getSize(): number
      write(bytes: Uint8Array, options: { at: number }): number
      truncate(size: number): void
      flush(): void
      close(): void
    }>
  }
}

export class NoRoot extends Error {}

export type Place = { folder: FileSystemDirectoryHandle; name: string }

const UNFINISHED = 'unfinished'

const namesIn = (path: string) => path.split('/').filter((name) => name !== '')

const origin = () =>
  navigator.storage.getDirectory().catch((fault) => {
    throw new NoRoot(String(fault))
  })

/** `create` makes missing folders. The first one in a path is a root, and is always made. */
export async function folderAt(path: string, create = false): Promise<FileSystemDirectoryHandle> {
  let folder = await origin()
  for (const [depth, name] of namesIn(path).entries()) {
    folder = await folder.getDirectoryHandle(name, { create: create || depth === 0 })
  }
  return folder
}

export async function placeOf(path: FilePath, create = false): Promise<Place> {
  const names = namesIn(path)
  const name = names.pop()!
  return { folder: await folderAt(names.join('/'), create), name }
}

/** A handle on the file's present content, which can be read or sent without loading all of it into memory. */
export async function fileAt(path: FilePath): Promise<File> {
  const { folder, name } = await placeOf(path)
  return (await folder.getFileHandle(name)).getFile()
}

/** Deletes, once a run, the unfinished files of an earlier page that was killed while it wrote. */
let swept: Promise<void> | undefined
const sweep = async () => (await origin()).removeEntry(UNFINISHED, { recursive: true }).catch(() => undefined)

/** Writes the file elsewhere, and moves it to its place when it is whole: no reader ever gets half a file. */
export async function store(path: FilePath, content: BodyInit): Promise<void> {
  swept ??= sweep()
  await swept
  const aside = { folder: await folderAt(UNFINISHED), name: crypto.randomUUID() }
  const file = await aside.folder.getFileHandle(aside.name, { create: true })
  try {
    await new Response(content).body!.pipeTo(takingRoomFirst(await file.createWritable()))
    const { folder, name } = await placeOf(path, true)
    await file.move(folder, name)
  } catch (fault) {
    await aside.folder.removeEntry(aside.name)
    throw fault
  }
}

/**
 * Lets the file grow before each write. On a full phone a browser may report a failed write as a broken pipe, but a file that can't grow
 * always as a lack of space.
 */
function takingRoomFirst(file: FileSystemWritableFileStream): WritableStream<Uint8Array<ArrayBuffer>> {
  let size = 0
  return new WritableStream({
    async write(bytes) {
      size += bytes.length
      await file.truncate(size)
      await file.write(bytes)
    },
    close: () => file.close(),
    abort: (fault) => file.abort(fault),
  })
}
