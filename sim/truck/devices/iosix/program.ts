import { bytesOf, textOf } from '../serial/protocol.ts'

/** A simulated firmware image is plain text: a first line that tells what it is and how long, then the code and its sum. */
const FORM = /^IOSiX program (\S+) for (\S+), (\d+) bytes\n/

function sumOf(code: Uint8Array): string {
  let sum = 7
  for (const byte of code) sum = (sum * 31 + byte) % 1_000_003
  return sum.toString(36).padStart(4, '0')
}

/** `place`: "user1" or "user2" of an old device, "flash" of a newer one. */
export function programOf(version: string, { place = 'flash', bytes = 400 } = {}): Uint8Array<ArrayBuffer> {
  const code = Uint8Array.from({ length: bytes }, (_, at) => 33 + ((at * at + at) % 89))
  const head = bytesOf(`IOSiX program ${version} for ${place}, ${bytes} bytes\n`)
  return Uint8Array.from([...head, ...code, ...bytesOf(sumOf(code))])
}

/**
 * The version of an image that is whole and made for this place; else undefined. More bytes may follow, to fill a block.
 */
export function versionOf(image: Uint8Array, place: string): string | undefined {
  const [head, version, madeFor, length] = FORM.exec(textOf(image.subarray(0, 100))) ?? []
  if (!head || madeFor !== place) return undefined
  const end = head.length + Number(length)
  const isWhole = textOf(image.subarray(end, end + 4)) === sumOf(image.subarray(head.length, end))
  return isWhole ? version : undefined
}
