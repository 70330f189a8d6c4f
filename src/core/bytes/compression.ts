import { deflateRaw, Inflate } from 'pako'
import { done, refused, type Tried } from '../../platform/tried.ts'
import { build } from '../build.ts'
import { fromJson } from '../values.ts'
import { fromBase64, toBase64 } from './bytes.ts'

type Fields = Record<string, unknown>

/** Puts a bulky request into the form in which it is sent: the raw DEFLATE of its JSON text, in Base64. */
export const packRequest = (request: Fields): Fields =>
  build.compressCommData ? { COMPRESSED: 1, ZIP: toBase64(deflateRaw(JSON.stringify(request))) } : request

/** Reads a reply in either form: plain JSON with a `RESULT`, or the compressed text alone. */
export function unpackReply(reply: string): Tried<Fields, 'unreadable'> {
  const plain = readPlain(reply)
  return plain.ok && 'RESULT' in plain.value ? plain : readPlain(inflate(reply))
}

/** Anything but a JSON object is no answer of the server's: the login page of a truck stop's Wi-Fi, for example. */
export function readPlain(reply: string): Tried<Fields, 'unreadable'> {
  const value = fromJson(reply)
  const isObject = typeof value === 'object' && value !== null && !Array.isArray(value)
  return isObject ? done(value as Fields) : refused('unreadable')
}

/** In bytes. Some hundred compressed kilobytes can unfold to so much that the phone is busy for seconds. */
const LARGEST_REPLY = 32 * 1024 * 1024

/** Returns an empty text if the reply isn't in the compressed form, or is larger than any real one. */
function inflate(base64: string): string {
  const unfolded = new Inflate({ raw: true })
  const keep = unfolded.onData.bind(unfolded)
  let size = 0
  unfolded.onData = (part) => {
    size += part.length
    if (size > LARGEST_REPLY) throw new Error('The reply is too large')
    keep(part)
  }
  try {
    unfolded.push(fromBase64(base64), true)
    return new TextDecoder().decode(unfolded.result)
  } catch {
    return ''
  }
}
