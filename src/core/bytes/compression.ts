import { deflateRaw, inflateRaw } from 'pako'
import { done, refused, type Tried } from '../../platform/tried.ts'
import { build } from '../build.ts'
import { fromJson } from '../values.ts'
import { fromBase64, toBase64 } from './bytes.ts'

type Fields = Record<string, unknown>

/** The form in which bulky requests travel: the raw DEFLATE of their JSON text, in Base64. */
export const checkCompress = (request: Fields): Fields =>
  build.compressCommData ? { COMPRESSED: 1, ZIP: toBase64(deflateRaw(JSON.stringify(request))) } : request

/** Reads a reply in either form: plain JSON with a `RESULT`, or the compressed text alone. */
export function checkUncompress(reply: string): Tried<Fields, 'unreadable'> {
  const plain = readPlain(reply)
  return plain.ok && 'RESULT' in plain.value ? plain : readPlain(inflate(reply))
}

/** Anything but a JSON object is no answer of the server's: the login page of a truck stop's Wi-Fi, for example. */
export function readPlain(reply: string): Tried<Fields, 'unreadable'> {
  const value = fromJson(reply)
  const isObject = typeof value === 'object' && value !== null && !Array.isArray(value)
  return isObject ? done(value as Fields) : refused('unreadable')
}

/** An empty text when it is not the compressed form. */
function inflate(base64: string): string {
  try {
    return new TextDecoder().decode(inflateRaw(fromBase64(base64)))
  } catch {
    return ''
  }
}
