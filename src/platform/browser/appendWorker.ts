import { done, refused } from '../tried.ts'

/** Adds to the end of a file in place: elsewhere, a browser copies the whole file for each addition. */
addEventListener(
  'message',
  async ({ data }: MessageEvent<{ file: FileSystemFileHandle; added: Uint8Array }>) => {
    try {
      const access = await data.file.createSyncAccessHandle()
      try {
        access.write(data.added, { at: access.getSize() })
        access.flush()
      } finally {
        access.close()
      }
      postMessage(done(undefined))
    } catch (fault) {
      postMessage(refused('failed', String(fault)))
    }
  },
)
