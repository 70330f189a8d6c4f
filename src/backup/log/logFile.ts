// The files from which a log can come back: those of the backup folder, and any other that the driver picks himself.
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { phone } from '../../platform/phone.ts'
import type { FileFailure } from '../../platform/storage/files.ts'
import type { NewElogRow } from '../../records/log/elogRow.ts'
import { backupPath } from '../folder/backupFolder.ts'
import { nameIn, personIn, rowsIn } from './logText.ts'

/** Stands for a file that the driver picks himself. */
export const CHOOSE_FILE = 'Choose File'

type LogFile = { name: string; rows: NewElogRow[] }

/** Undefined if the file can't be used: the driver has been told why. */
export async function openLogFile(fileName: string): Promise<LogFile | undefined> {
  const read = await (fileName === CHOOSE_FILE ? readPicked() : readListed(fileName))
  if (!read) return undefined
  const { name, text } = read
  const owner = personIn(name)
  if (owner !== getPeopleID())
    return giveUp('File restore aborted. File does not match the logged in user.', name)
  const rows = rowsIn(text, owner)
  return rows ? { name, rows } : giveUp(FAILURES.unreadable, name)
}

const FAILURES = {
  'no root': 'There was a problem attaching to the file system while restoring',
  missing: 'There was a problem getting the restore file',
  unreadable: 'There was a problem opening the restore file',
  full: 'There was a problem opening the restore file',
} satisfies Record<FileFailure, string>

type Read = { name: string; text: string }

async function readListed(name: string): Promise<Read | undefined> {
  const read = await phone.files.readText(backupPath(name))
  return read.ok ? { name, text: read.value } : giveUp(FAILURES[read.why], name)
}

async function readPicked(): Promise<Read | undefined> {
  const path = await phone.files.letPick(['text/plain'])
  if (path === 'cancelled') return giveUp('File restore aborted', CHOOSE_FILE)
  const read = await phone.files.readText(path)
  // This is a copy. The file that the driver picked stays.
  void phone.files.remove(path)
  if (!read.ok) return giveUp('There was a problem opening the selected restore file', path)
  return { name: nameIn(read.value) ?? CHOOSE_FILE, text: read.value }
}

export function giveUp(message: string, file: string): undefined {
  deviceLog(`selectRestoreFile: ${message} ${file}`)
  void showMessage(message, 'RESTORE LOG', 'Close')
}
