import { getPeopleID } from '../../config/signIn.ts'
import { getBackupFileList } from '../folder/backupFolder.ts'

export type RestoreEntry = { fileName: string; fileDate: string }

/** The office's version of a log day has a longer name: it comes into the log only after the driver's review. */
const LOG_BACKUP = /^elogs-(\d+)-(\d{4})(\d\d)(\d\d)\.txt$/

/** The driver's own backups of the log, by their days. */
export const restoreEntries = (names: string[], driver: number): RestoreEntry[] =>
  names
    .toSorted()
    .map((fileName) => ({ fileName, parts: LOG_BACKUP.exec(fileName) }))
    .flatMap(({ fileName, parts }) =>
      Number(parts?.[1]) === driver ? [{ fileName, fileDate: parts!.slice(2).join('-') }] : [],
    )

export const listBackups = async () => restoreEntries(await getBackupFileList('elogs-'), getPeopleID())
