import { deflateRaw, inflateRaw } from 'pako'
import { done, refused, type Tried } from '../platform/tried.ts'
import { build } from './build.ts'
import { fromBase64, toBase64 } from './bytes.ts'

type Fields = Record<string, unknown>

/** The form in which bulky requests travel: the raw DEFLATE of their JSON text, in Base64. */
export const checkCompress = (request: Fields): Fields =>
  build.compressCommData ? { COMPRESSED: 1, ZIP: toBase64(deflateRaw(JSON.stringify(request))) } : request

/**
 * Reads a reply in either form: plain JSON with a `RESULT`, or the compressed text alone. Whatever else comes, as the
 * login page of a truck stop's Wi-Fi, is unreadable.
 */
export function checkUncompress(reply: string): Tried<Fields, 'unreadable'> {
  const plain = fieldsOf(reply)
  if (plain && 'RESULT' in plain) return done(plain)
  const inner = fieldsOf(inflate(reply))
  return inner ? done(inner) : refused('unreadable')
}

function fieldsOf(json: string): Fields | undefined {
  try {
    const value: unknown = JSON.parse(json)
    return typeof value === 'object' && value !== null ? (value as Fields) : undefined
  } catch {
    return undefined
  }
}

/** An empty text when it is not the compressed form. */
function inflate(base64: string): string {
  try {
    return new TextDecoder().decode(inflateRaw(fromBase64(base64)))
  } catch {
    return ''
  }
}
