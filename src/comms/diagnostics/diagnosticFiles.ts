import { backupPath, getBackupFileList, removeEngineFile } from '../../backup/folder/backupFolder.ts'
import { STORE_PHONE_LOG } from '../../core/commands.ts'
import { openLogNumber } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { wholeNumber } from '../../core/values.ts'
import { uploadFile } from '../../server/files/fileUpload.ts'

/** Files that are sent at the same time. The others follow with the next job list, a minute later. */
const MOST_UNDER_WAY = 3

const state = record(() => ({ underWay: new Set<string>() }))

/** Sends the device log to the carrier's support: all its files but the one that is still being written. */
export async function sendStoredLiveDiags(): Promise<void> {
  const finished = (await getBackupFileList('DiagnosticLive-')).filter(
    (name) => numberOf(name) !== openLogNumber,
  )
  const waiting = finished.filter((name) => !state.underWay.has(name))
  await Promise.all(waiting.slice(0, MOST_UNDER_WAY - state.underWay.size).map(sendFile))
}

const numberOf = (name: string) => wholeNumber(/-(.*)\.txt/.exec(name)?.[1])

/** Deletes the file only if the server's answer names it. */
async function sendFile(name: string): Promise<void> {
  state.underWay.add(name)
  try {
    const file = { file: backupPath(name), mimeType: 'text/plain' }
    const reply = await uploadFile(STORE_PHONE_LOG, file, { DIAG_FILE: name }, { timeoutMs: 5 * MINUTE })
    if (reply.ok && reply.value.DIAG_FILE === name) await removeEngineFile(name)
  } finally {
    state.underWay.delete(name)
  }
}
