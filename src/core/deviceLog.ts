import { phone } from '../platform/phone.ts'
import type { FilePath } from '../platform/storage/files.ts'
import { withoutSecrets } from './bytes/secrets.ts'
import { record } from './record.ts'
import { formatDate } from './time/dateTexts.ts'

/**
 * What the carrier's support wants logged: the reply to the job list says it. `g_dumpConsole` asks for the phone's tables, too; exit and
 * sign-out set it, so that the next job list brings them.
 */
export const deviceLogWishes = record(() => ({ g_EnableDeviceLog: false, g_dumpConsole: false }))

/** The number of the file that is being written. Files of other numbers are finished and may be sent. */
export let maxDiagLive = 0

const BLOCK = 500
let saveLiveStr = ''
let written: Promise<void> = Promise.resolve()

/** Writes a line of the app's diagnostic trace. Until the server asks for the trace, only lines marked 'always' are kept. */
export function deviceLog(text: string, when?: 'always'): void {
  if (!deviceLogWishes.g_EnableDeviceLog && when !== 'always') return
  const line = `${formatDate(Date.now(), 4)} - ${withoutSecrets(text)}`
  console.debug(line)
  saveLiveStr += `\n${line}`
  if (saveLiveStr.length >= BLOCK) void flushDeviceLog()
}

/** Settles when all that was logged so far is in its file. Called before the app pauses or ends. */
export function flushDeviceLog(): Promise<void> {
  const block = saveLiveStr
  const file: FilePath = `storage/hosbackupdata/DiagnosticLive-${maxDiagLive}.txt`
  saveLiveStr = ''
  if (block) written = written.then(() => saveliveDiag(file, block))
  return written
}

/** Later lines go to the file of this number; earlier ones stay in the old file. */
export function beginDiagnosticFile(number: number): Promise<void> {
  const finished = flushDeviceLog()
  maxDiagLive = number
  return finished
}

async function saveliveDiag(file: FilePath, block: string): Promise<void> {
  try {
    const saved = await phone.files.append(file, block)
    if (!saved.ok) console.warn(`${file}: ${saved.why}`)
  } catch (fault) {
    console.warn(file, fault)
  }
}
