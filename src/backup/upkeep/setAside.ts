import { BACKUP_FOLDER } from '../../core/backupFolder.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { wholeNumber } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'

/** The names of the backup folder and of those that were set aside, which have a number at the end. */
async function backupFolders(): Promise<string[]> {
  const found = await phone.files.list('storage/')
  if (found.ok)
    return found.value
      .filter(({ name, isFolder }) => isFolder && name.includes(BACKUP_FOLDER))
      .map(({ name }) => name)
  deviceLog(`${found.why === 'no root' ? "can't even get the file system" : 'error.code'}: ${found.why}`)
  return []
}

/** The number for the next folder that is set aside; -1 without a backup folder. */
export async function nextFolderNumber(): Promise<number> {
  const numbers = (await backupFolders()).map((name) => {
    const rest = name.replace(BACKUP_FOLDER, '')
    return (rest === '' ? 0 : (wholeNumber(rest) ?? -2)) + 1
  })
  return Math.max(-1, ...numbers)
}

/** Renames a folder, as `hosbackupdata` to `hosbackupdata3`. False if that failed. */
export async function renameBackupFolder(fromName: string, newDirName: string): Promise<boolean> {
  void phone.files.makeFolder(`storage/${fromName}`)
  const moved = await phone.files.move(`storage/${fromName}`, `storage/${newDirName}`)
  if (!moved.ok) deviceLog(`can't even get the file system: ${moved.why}`)
  return moved.ok
}
