import { bytesOf, textOf } from './protocol.ts'

/** Our makers' programs are plain text: what they are, how long, the code, and its sum. */
const FORM = /^IOSiX program (\S+) for (\S+), (\d+) bytes\n/

function sumOf(code: string): string {
  let sum = 7
  for (let at = 0; at < code.length; at++) sum = (sum * 31 + code.charCodeAt(at)) % 1_000_003
  return sum.toString(36).padStart(4, '0')
}

/** `place`: "user1" or "user2" of an old device, "flash" of a newer one. */
export function programOf(version: string, { place = 'flash', bytes = 400 } = {}): Uint8Array<ArrayBuffer> {
  const code = Array.from({ length: bytes }, (_, at) => String.fromCharCode(33 + ((at * at + at) % 89))).join(
    '',
  )
  return bytesOf(`IOSiX program ${version} for ${place}, ${bytes} bytes\n${code}${sumOf(code)}`)
}

/** The version of a program that is whole and made for this place. What fills up its last block doesn't matter. */
export function versionOf(image: Uint8Array, place: string): string | undefined {
  const text = Array.from({ length: Math.ceil(image.length / 1000) }, (_, part) =>
    textOf(image.subarray(part * 1000, (part + 1) * 1000)),
  ).join('')
  const [head, version, madeFor, length] = FORM.exec(text) ?? []
  if (!head || madeFor !== place) return undefined
  const code = text.slice(head.length, head.length + Number(length))
  const isWhole = text.slice(head.length + Number(length)).startsWith(sumOf(code))
  return isWhole ? version : undefined
}
