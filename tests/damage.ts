import type { Page } from '@playwright/test'
import { openPhone } from './app.ts'

/** What the browser keeps a database in: the first 8 kB of each file, and its size. */
export const filesOf = (page: Page, database: string) =>
  page.evaluate(async (database) => {
    const { folderAt } = await import('/src/platform/browser/storage/fileTree.ts' as string)
    const folder: FileSystemDirectoryHandle = await folderAt(`databases/${database}/.opaque`)
    const handles = (await Array.fromAsync(folder.values())) as FileSystemFileHandle[]
    const files = await Promise.all(handles.map((handle) => handle.getFile()))
    return Promise.all(files.map(async (file) => [file.name, file.size, await file.slice(0, 8192).text()]))
  }, database)

/** Behind the library's mark. Pages are counted from 1. */
export const startOfPage = (page: number) => 4096 + 8192 * (page - 1)

/** Blanks a page in each of its files, as a dying store does. Answers what is left. */
export async function damageDatabase(page: Page, database: string, at: number) {
  // The app has them open as long as it runs.
  await openPhone(page)
  await page.evaluate(
    async ([database, at]) => {
      const { folderAt } = await import('/src/platform/browser/storage/fileTree.ts' as string)
      const folder: FileSystemDirectoryHandle = await folderAt(`databases/${database}/.opaque`)
      for (const file of (await Array.fromAsync(folder.values())) as FileSystemFileHandle[]) {
        if ((await file.getFile()).size <= 4096) continue
        const writable = await file.createWritable({ keepExistingData: true })
        await writable.write({ type: 'write', position: at, data: new Uint8Array(4096) })
        await writable.close()
      }
    },
    [database, at] as const,
  )
  return filesOf(page, database)
}

/** Blanks the head of the write-ahead log. Answers with what brings it back. */
export async function damageLog(page: Page, database: string) {
  await openPhone(page)
  const writeHead = (head?: number[]) =>
    page.evaluate(
      async ([database, head]) => {
        const { folderAt } = await import('/src/platform/browser/storage/fileTree.ts' as string)
        const folder: FileSystemDirectoryHandle = await folderAt(`databases/${database}/.opaque`)
        for (const handle of (await Array.fromAsync(folder.values())) as FileSystemFileHandle[]) {
          const file = await handle.getFile()
          if (file.size <= 4096 || !(await file.slice(0, 4096).text()).startsWith(`/${database}-wal`))
            continue
          const before = new Uint8Array(await file.slice(4096, 4128).arrayBuffer())
          const writable = await handle.createWritable({ keepExistingData: true })
          await writable.write({
            type: 'write',
            position: 4096,
            data: new Uint8Array(head ?? Array(32).fill(0)),
          })
          await writable.close()
          return [...before]
        }
        throw new Error('There is no write-ahead log')
      },
      [database, head] as const,
    )
  const head = await writeHead()
  return () => writeHead(head)
}
