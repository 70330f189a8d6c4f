/*
 * Gives each run of the app a diagnostic file with a number of its own, and moves on to the next
 * number once that file has grown too large.
 */
import { beginDiagnosticFile, deviceLog, openLogNumber } from '../../core/deviceLog.ts'
import { wholeNumber } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { backupPath, getBackupFileList } from '../folder/backupFolder.ts'

const LIVE = 'DiagnosticLive-'
const FULL = 600_000

/** Begins a new file for this run. Those of earlier runs are finished. */
export async function beginDiagnostics(): Promise<void> {
  const names = await getBackupFileList(LIVE)
  deviceLog(`Diagnostic Live fileList: ${names}`)
  // A name without a readable number counts as 0, so it never pushes the number up.
  const next = Math.max(openLogNumber, ...names.map((name) => (wholeNumber(name.split('-')[1]) ?? -1) + 1))
  if (next > openLogNumber) await beginDiagnosticFile(next)
  deviceLog(`Next Diag = ${openLogNumber + 1}`)
}

export async function endFullDiagnostics(): Promise<void> {
  const live = await phone.files.stat(backupPath(`${LIVE}${openLogNumber}.txt`))
  if (live.ok && live.value.size > FULL) await beginDiagnosticFile(openLogNumber + 1)
}
