// Sends files of the phone to the carrier's support. Nobody is told whether they arrive.
import { storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { snapshotFile } from '../../config/snapshot/storeJobState.ts'
import { build } from '../../core/build.ts'
import { SEND_ELOG_BACKUP_FILE } from '../../core/commands.ts'
import { SECOND } from '../../core/text/units.ts'
import { wait } from '../../core/time/timers.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { uploadFile } from '../../server/files/fileUpload.ts'
import { getBackupAPI } from '../../server/hosts/addresses.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { logBackupName } from '../log/saveLog.ts'

/** The sender, if it isn't the signed-in driver. */
export type Sender = Record<'USERKEY' | 'USERNAME' | 'PEOPLEID' | 'COMPANYID', string | number>

/** Callers wait no longer for an answer. The transfer itself may go on. */
const LONGEST_WAIT = 10 * SECOND

/** True if the server has stored the file under that name. */
async function send(file: FilePath, newName: string, sender?: Sender): Promise<boolean> {
  const fields = { ...sender, NEW_FILENAME: `${build.fullProductName}-${newName}` }
  // The backup server takes files with this fixed text, not with the carrier's token.
  const options = { url: getBackupAPI(), token: 'headerValue' }
  return (await uploadFile(SEND_ELOG_BACKUP_FILE, { file, mimeType: 'text/plain' }, fields, options)).ok
}

/** Sends the log's backup of a day. The server keeps one for each driver. */
export async function uploadELOGBackupFile(logDate: number): Promise<void> {
  const begunAt = Date.now()
  const person = getPeopleID()
  const file = backupPath(logBackupName(logDate, person))
  // `begunAt` is noted, and not the time of the answer: after midnight, that one would make the next day count as sent.
  const isKept = await send(file, `elogs-${person}.txt`)
  if (isKept && person === getPeopleID()) await storeSettings({ SENT_ELOG_BACKUP_FILE_TIME: begunAt })
}

export async function uploadDiagLogBackupFile(name: string, prefix = ''): Promise<void> {
  await Promise.race([send(backupPath(name), `${prefix}${name}`), wait(LONGEST_WAIT)])
}

export async function uploadMemSnapBackupFile(person = getPeopleID(), sender?: Sender): Promise<void> {
  if (person <= 0) return
  await Promise.race([send(snapshotFile(person), `memsnap-${person}.txt`, sender), wait(LONGEST_WAIT)])
}
