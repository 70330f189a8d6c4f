import { getPeopleID } from '../../config/signIn.ts'
import { getBackupFileList } from '../folder/backupFolder.ts'

export type RestoreEntry = { fileName: string; fileDate: string }

/**
 * Backups of the log. That of a lost database has a time in its name, too. The office's version of a log day begins
 * otherwise and isn't listed: it comes into the log only after the driver's review.
 */
const LOG_BACKUP = /^elogs-(\d+)-(\d{4})(\d\d)(\d\d)(?:-(\d\d)(\d\d)\d\d)?\.txt$/

/** The driver's own backups of the log, the newest first. */
export const restoreEntries = (names: string[], driver: number): RestoreEntry[] =>
  names
    .toSorted()
    .reverse()
    .map((fileName) => ({ fileName, parts: LOG_BACKUP.exec(fileName) }))
    .flatMap(({ fileName, parts }) =>
      parts && Number(parts[1]) === driver ? [{ fileName, fileDate: dateIn(parts) }] : [],
    )

const dateIn = ([, , year, month, day, hour, minute]: string[]) =>
  `${year}-${month}-${day}${hour ? ` ${hour}:${minute}` : ''}`

export const listBackups = async () => restoreEntries(await getBackupFileList('elogs-'), getPeopleID())
