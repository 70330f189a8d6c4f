/*
 * Moves the backup folder to a numbered name and reports the outcome in the device log and in an
 * audit note.
 */
import { nextFolderNumber, renameBackupFolder } from '../../backup/upkeep/setAside.ts'
import { BACKUP_FOLDER } from '../../core/backupFolder.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'

/** Renames the folder of backups, so that the next backup begins a new one. */
export async function setBackupsAside(): Promise<void> {
  const number = await nextFolderNumber()
  // Without a usable number nothing is renamed, and the reason takes the number's place at the end
  // of the report.
  if (number <= 0) return report('FAILED ', ', could not get next folder name')
  const isMoved = await renameBackupFolder(BACKUP_FOLDER, BACKUP_FOLDER + number)
  // With number 4, the reported target is the folder's name followed by 4.
  await report(isMoved ? '' : 'FAILED ', String(number))
}

async function report(failed: '' | 'FAILED ', end: string): Promise<void> {
  deviceLog(`renameHOSBackup ${failed}from ${BACKUP_FOLDER} to ${BACKUP_FOLDER}${end}`)
  const note = `Support Command ${failed}to rename HOSBackup from ${BACKUP_FOLDER} to ${BACKUP_FOLDER}${end}`
  await saveEldEdits(note, { type: AUDIT_NOTE })
}
