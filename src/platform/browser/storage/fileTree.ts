import type { FilePath } from '../../storage/files.ts'

/** Missing from TypeScript's own list for a page. */
declare global {
  interface FileSystemFileHandle {
    move(folder: FileSystemDirectoryHandle, name: string): Promise<void>
    /** In a worker only. */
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

/** `create` makes the folders that are missing. The roots are always there. */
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

/** The file as it is now, for whoever reads or sends it without holding it in memory. */
export async function fileAt(path: FilePath): Promise<File> {
  const { folder, name } = await placeOf(path)
  return (await folder.getFileHandle(name)).getFile()
}

/** What an earlier page left behind when it was killed while writing. */
let swept: Promise<void> | undefined
const sweep = async () => (await origin()).removeEntry(UNFINISHED, { recursive: true }).catch(() => undefined)

/** Written elsewhere and moved in when it is whole, so nobody ever meets half of it. */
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

/** A write that runs out of room is at times told as a broken pipe. A file that can't grow is always told as that. */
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
