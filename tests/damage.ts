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
