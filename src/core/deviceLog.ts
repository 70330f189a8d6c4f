import type { FilePath } from '../platform/files.ts'
import { phone } from '../platform/phone.ts'
import { formatDate } from './dateTexts.ts'

const BLOCK = 500

let isOn = false
const fileNumber = 0
let pending = ''
let written: Promise<void> = Promise.resolve()

/**
 * The app's diagnostic trace, which the carrier's server can ask for. While it hasn't, only lines that must always be
 * there are kept. No line may hold a password, a key, a code or a token.
 */
export function deviceLog(text: string, when?: 'always'): void {
  if (!isOn && when !== 'always') return
  const line = `${formatDate(Date.now(), 4)} - ${text}`
  console.debug(line)
  pending += `\n${line}`
  if (pending.length >= BLOCK) void flushDeviceLog()
}

/** Settles when all that was logged so far is in the file. */
export function flushDeviceLog(): Promise<void> {
  const block = pending
  pending = ''
  if (block) written = written.then(() => write(block))
  return written
}

async function write(block: string): Promise<void> {
  const file: FilePath = `storage/hosbackupdata/DiagnosticLive-${fileNumber}.txt`
  const result = await phone.files.append(file, block)
  if (!result.ok) console.warn(`${file} was not written: ${result.why}`)
}

export function switchDeviceLog(on: boolean): void {
  isOn = on
}
