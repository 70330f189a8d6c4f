import type { FilePath } from './files.ts'
import type { Tried } from './tried.ts'

export type HttpFailure = 'no answer' | 'time-out' | 'status'
/** On `status` the detail is the code and the text that came with it. */
export type HttpReply = Promise<Tried<string, HttpFailure>>

export type Upload = {
  file: FilePath
  fileName: string
  mimeType: string
  /** Form fields, sent in this order. */
  fields: [name: string, value: string][]
  header: [name: string, value: string]
}

export type Http = {
  postJson(url: string, body: unknown, headers: Record<string, string>, timeoutMs: number): HttpReply
  get(url: string, timeoutMs: number): HttpReply
  postForm(url: string, fields: Record<string, string>, timeoutMs: number): HttpReply
  upload(url: string, upload: Upload, timeoutMs: number): HttpReply
  /** A download that breaks leaves no file. */
  download(url: string, to: FilePath, timeoutMs: number, progress?: (share: number) => void): HttpReply
}
