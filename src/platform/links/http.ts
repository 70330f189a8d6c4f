import type { FilePath } from '../storage/files.ts'

/** `status`: the server answered, with a code outside 200 to 299. */
export type HttpFailure = 'no answer' | 'time-out' | 'status'
/** The file can't be read for sending, or can't be written. */
export type TransferFailure = HttpFailure | 'no file'

/** The server's code (0 where none came), and the text that came with it. */
export type HttpRefusal<Why> = { ok: false; why: Why; status: number; detail: string }
export type HttpReply<Why = HttpFailure> = Promise<{ ok: true; value: string } | HttpRefusal<Why>>

export type Upload = {
  file: FilePath
  fileName: string
  mimeType: string
  /** Form fields, sent in this order. */
  fields: [name: string, value: string][]
  header: [name: string, value: string]
}

/** Every call settles within its time-out, which covers the whole answer. */
export type Http = {
  postJson(url: string, body: unknown, headers: Record<string, string>, timeoutMs: number): HttpReply
  get(url: string, timeoutMs: number): HttpReply
  /** What the server's own clock says. Undefined without an answer, and where a browser may not read its `Date` header. */
  timeAt(url: string, timeoutMs: number): Promise<number | undefined>
  postForm(url: string, fields: Record<string, string>, timeoutMs: number): HttpReply
  upload(url: string, upload: Upload, timeoutMs: number): HttpReply<TransferFailure>
  /** Swapped in when it is whole: one that breaks leaves no file, or the older one. */
  download(
    url: string,
    to: FilePath,
    timeoutMs: number,
    progress?: (share: number) => void,
  ): HttpReply<TransferFailure>
}
