import { notBuilt } from '../../core/notBuilt.ts'
import type { LogDay } from './logRecords.ts'

/** The name to restore from when the driver shall pick the file himself. */
export const CHOOSE_FILE = 'Choose File'

/** `duty statuses`: certification, inspections and the like stay as they are. */
export type Restored = 'whole days' | 'duty statuses'

/** The log days that a file of the backup folder holds. The log stays as it is. Nothing where the file is of no use; the driver has been told why. */
export async function previewLogFile(_fileName: string): Promise<LogDay[] | undefined> {
  notBuilt('previewLogFile')
  return undefined
}

/**
 * Puts the log days of a file of the backup folder into the log, and tells the driver what came of it. Answers with
 * the days; with nothing when the log stayed as it was.
 */
export async function updateLogFromFile(
  _fileName: string,
  _restored: Restored = 'whole days',
): Promise<LogDay[] | undefined> {
  notBuilt('updateLogFromFile')
  return undefined
}
