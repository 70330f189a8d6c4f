import type { FilePath } from '../storage/files.ts'

/** 'status': the server has answered with a code outside 200 to 299. */
export type HttpFailure = 'no answer' | 'time-out' | 'status'
/** 'no file': the file to be sent can't be read, or the downloaded one can't be written. */
export type TransferFailure = HttpFailure | 'no file'

/** `status` is the server's code, or 0 without an answer; `detail` is the text of the answer or of the error. */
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

/** Every call settles within its time-out, which counts until the whole answer is there. */
export type Http = {
  postJson(url: string, body: unknown, headers: Record<string, string>, timeoutMs: number): HttpReply
  get(url: string, timeoutMs: number): HttpReply
  /** The time by the server's clock. Undefined without an answer, or if the browser may not read its `Date` header. */
  timeAt(url: string, timeoutMs: number): Promise<number | undefined>
  postForm(url: string, fields: Record<string, string>, timeoutMs: number): HttpReply
  upload(url: string, upload: Upload, timeoutMs: number): HttpReply<TransferFailure>
  /** The file appears when all of it is there. After a broken download an older file of this name is still the same. */
  download(
    url: string,
    to: FilePath,
    timeoutMs: number,
    progress?: (share: number) => void,
  ): HttpReply<TransferFailure>
}
