import { done, refused } from '../../tried.ts'
import { answerInOrder } from './answerInOrder.ts'

/** Appends to a file. Only a worker can do that in place: from a page, a browser copies the whole file each time. */
answerInOrder<{ file: FileSystemFileHandle; added: Uint8Array }>(async ({ file, added }) => {
  const access = await file.createSyncAccessHandle()
  try {
    const end = access.getSize()
    const isWhole = access.write(added, { at: end }) === added.length
    if (!isWhole) access.truncate(end)
    access.flush()
    // When the phone is full, a private window writes the part that fits, and reports no error.
    return isWhole ? done(undefined) : refused('failed', 'QuotaExceededError: Only a part was written')
  } finally {
    access.close()
  }
})
