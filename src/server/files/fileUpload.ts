import { configText } from '../../config/settings.ts'
import { readPlain } from '../../core/bytes/compression.ts'
import { isTrue } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused, type Tried } from '../../platform/tried.ts'
import { textOf } from '../fields.ts'
import { getEditionAPI } from '../hosts/addresses.ts'
import { commonFields, type Reply } from '../request.ts'

export type FileToSend = {
  file: FilePath
  /** The file's own name by default. */
  fileName?: string
  mimeType: string
}

export type UploadOptions = {
  /** `getEditionAPI()` by default. */
  url?: string
  /** Sent in the header `headerParam`, so that the server takes the file. */
  token?: string
  /** No limit by default. */
  timeoutMs?: number
}

/** 'too many': the carrier stores no more pictures. The detail is the server's text for the driver, as with 'refused'. */
export type UploadFailure = 'no file' | 'no answer' | 'unreadable' | 'refused' | 'too many'

const IDENTITY = ['USERKEY', 'USERNAME', 'PEOPLEID', 'VERSION', 'MOBILE_PLATFORM', 'COMPANYID'] as const

/** Sends a file with the fields of its command. An answer without `RESULT` and `KEYSTATUS` means that the server has taken it. */
export async function uploadFile(
  command: number,
  { file, mimeType, fileName = file.slice(file.lastIndexOf('/') + 1) }: FileToSend,
  fields: Record<string, string | number>,
  {
    url = getEditionAPI(),
    token = configText('UPLOAD_HEADER_TOKEN'),
    timeoutMs = Number.POSITIVE_INFINITY,
  }: UploadOptions = {},
): Promise<Tried<Reply, UploadFailure>> {
  const all = { FUNC: command, ...(await commonFields(IDENTITY)), ...fields }
  const form = Object.entries(all).map(([name, value]): [string, string] => [name, String(value)])
  const upload = {
    file,
    fileName,
    mimeType,
    fields: form,
    header: ['headerParam', token] as [string, string],
  }

  const sent = await phone.http.upload(url, upload, timeoutMs)
  if (!sent.ok && sent.why === 'no file') return refused('no file', sent.detail)
  if (!sent.ok) return refused('no answer', sent.status ? String(sent.status) : sent.why)
  const reply = readPlain(sent.value)
  if (!reply.ok) return reply
  const { RESULT = 'SUCCESS', KEYSTATUS = 'PASS', MAX_PICS = 0, MSG } = reply.value
  if (RESULT === 'SUCCESS' && KEYSTATUS === 'PASS') return reply
  return refused(isTrue(MAX_PICS) ? 'too many' : 'refused', textOf(MSG))
}
