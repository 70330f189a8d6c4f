import { done, refused } from '../../tried.ts'
import { answerInOrder } from './answerInOrder.ts'

/** Adds to the end of a file in place: elsewhere, a browser copies the whole file for each addition. */
answerInOrder<{ file: FileSystemFileHandle; added: Uint8Array }>(async ({ file, added }) => {
  const access = await file.createSyncAccessHandle()
  try {
    const end = access.getSize()
    const isWhole = access.write(added, { at: end }) === added.length
    if (!isWhole) access.truncate(end)
    access.flush()
    // In a private window, a full phone writes what fits and says nothing.
    return isWhole ? done(undefined) : refused('failed', 'QuotaExceededError: Only a part was written')
  } finally {
    access.close()
  }
})
