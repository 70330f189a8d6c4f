import { notBuilt } from '../core/notBuilt.ts'

/** Keeps the positions of one log day in a file of its own, or those of the last weeks without a day. */
export async function saveGpsPtsToFile(_day?: number): Promise<void> {
  notBuilt('saveGpsPtsToFile')
}

/** Brings back the positions that the database has lost. */
export async function loadGpsPtsFromFile(): Promise<void> {
  notBuilt('loadGpsPtsFromFile')
}

/** Brings back the positions of one log day from its own file. */
export async function loadGpsPtsDayFromFile(_day: number): Promise<void> {
  notBuilt('loadGpsPtsDayFromFile')
}

/** Brings the position files of the last two weeks from the server where the phone lacks them. */
export async function restoreGPSFilesFromCloud(): Promise<void> {
  notBuilt('restoreGPSFilesFromCloud')
}

/** Sends the files whose names begin like this to the carrier's support. */
export async function uploadDiagLogBackupFile(_nameBegins: string): Promise<void> {
  notBuilt('uploadDiagLogBackupFile')
}

/** Sends a driver's last snapshot to the carrier's support: the signed-in one's, if not given. */
export async function uploadMemSnapBackupFile(_person?: number): Promise<void> {
  notBuilt('uploadMemSnapBackupFile')
}

/** Sends the log's backup file of a day to the carrier's support. */
export async function uploadELOGBackupFile(_day: number): Promise<void> {
  notBuilt('uploadELOGBackupFile')
}
