import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { toBase64 } from '../bytes/bytes.ts'
import { deviceLog } from '../deviceLog.ts'

/** Pictures, drawings and sounds on their way to the server. */
export const TEMP_FILES = 'cache/tempfiles'
/** A copy of the driver's last signature, which a page shows to officers. */
export const LAST_SIGNATURE: FilePath = `${TEMP_FILES}/lastsig.png`
/** The signature with which the carrier's safety official allows this driver an edit or a special move. */
export const OFFICIALS_SIGNATURE: FilePath = `${TEMP_FILES}/safteyofficial.png`

const MEDIA_TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  wav: 'audio/wav',
  mp3: 'audio/mpeg',
}

/** The file as a data URL. Empty if it can't be read, which callers take for "nothing stored yet". */
export async function getFileContentAsBase64(file: FilePath): Promise<string> {
  const read = await phone.files.readBytes(file)
  const ending = file.slice(file.lastIndexOf('.') + 1).toLowerCase()
  const type = MEDIA_TYPES[ending] ?? 'application/octet-stream'
  return read.ok ? `data:${type};base64,${toBase64(read.value)}` : ''
}

/** Removes a file from the temporary folder. Only the name at the end of `path` counts, so that no other folder is touched. */
export async function removeSignatureFile(path: string): Promise<void> {
  const name = path.slice(path.lastIndexOf('/') + 1)
  if (!name || name === '..') return

  deviceLog(`Removing ${name}`)
  const removed = await phone.files.remove(`${TEMP_FILES}/${name}`)
  if (!removed.ok && removed.why !== 'missing') deviceLog(`File Remove failed ${name}, ${removed.why}`)
}
