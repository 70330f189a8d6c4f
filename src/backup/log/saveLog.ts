import { notBuilt } from '../../core/notBuilt.ts'

/** Keeps the whole log in today's backup file. */
export async function saveElogToFile(): Promise<void> {
  notBuilt('saveElogToFile')
}

/**
 * Keeps the office's version of a log day until the driver decides on it. `logFileDate` is the rest of the file's name:
 * YYYYMMDD-edit number-log date in ms.txt. False when the phone didn't take it.
 */
export async function saveElogToFileFromStr(_logFileDate: string, _logFileStr: string): Promise<boolean> {
  notBuilt('saveElogToFileFromStr')
  return false
}
