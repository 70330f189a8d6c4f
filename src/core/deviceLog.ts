import { phone } from '../platform/phone.ts'
import type { FilePath } from '../platform/storage/files.ts'
import { BACKUP_FOLDER } from './backupFolder.ts'
import { withoutSecrets } from './bytes/secrets.ts'
import { record } from './record.ts'
import { formatDate } from './time/dateTexts.ts'

/**
 * What the carrier's support wants logged: the reply to the job list says it. `isDumpWanted` asks for the phone's tables, too; exit and
 * sign-out set it, so that the next job list brings them.
 */
export const deviceLogWishes = record(() => ({ isLogOn: false, isDumpWanted: false }))

/** The number of the file that is being written. Files of other numbers are finished and may be sent. */
export let openLogNumber = 0

const BLOCK = 500
let unwritten = ''
let written: Promise<void> = Promise.resolve()

/** Writes a line of the app's diagnostic trace. Until the server asks for the trace, only lines marked 'always' are kept. */
export function deviceLog(text: string, when?: 'always'): void {
  if (!deviceLogWishes.isLogOn && when !== 'always') return
  const line = `${formatDate(Date.now(), 'MM/DD/YYYY HH:mm:ss')} - ${withoutSecrets(text)}`
  console.debug(line)
  unwritten += `\n${line}`
  if (unwritten.length >= BLOCK) void flushDeviceLog()
}

/** Settles when all that was logged so far is in its file. Called before the app pauses or ends. */
export function flushDeviceLog(): Promise<void> {
  const block = unwritten
  const file: FilePath = `storage/${BACKUP_FOLDER}/DiagnosticLive-${openLogNumber}.txt`
  unwritten = ''
  if (block) written = written.then(() => appendBlock(file, block))
  return written
}

/** Later lines go to the file of this number; earlier ones stay in the old file. */
export function beginDiagnosticFile(number: number): Promise<void> {
  const finished = flushDeviceLog()
  openLogNumber = number
  return finished
}

async function appendBlock(file: FilePath, block: string): Promise<void> {
  try {
    const saved = await phone.files.append(file, block)
    if (!saved.ok) console.warn(`${file}: ${saved.why}`)
  } catch (fault) {
    console.warn(file, fault)
  }
}
