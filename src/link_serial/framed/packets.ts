// The framed device sends one stream of bytes, which comes cut anywhere. Here it becomes packets again.
import { SYNC } from '../connection/packet.ts'
import { type DumpPart, readDump } from './history/dump.ts'

export const STATUS = 0x41
export const DATA = 0x44
/** A reply of the bootloader begins with the command's code. Unlike others, it tells its whole length, in two bytes. */
const BOOTLOADER_CODES = [0x61, 0x00, 0x01, 0x02, 0x10, 0x11, 0x12, 0x13]
const SHORTEST_REPLY = 7
/** Each packet but a status ends with a sum. */
const SUM_BYTES = 2

export type Found = { packet: Uint8Array } | DumpPart

type Head = { kind: 'unfinished' | 'dump' } | { kind: 'noise' | 'packet'; length: number }

type Circumstances = {
  /**
   * The first bytes have waited for their rest longer than any packet takes: they are noise, and their "length" is none.
   */
  isStale?: boolean
  /** How many stored records the device sends before it waits for a word; absent while it can't send any. */
  recordCount?: number
}

/** Takes out all packets that are whole. `rest`: bytes that wait for more. */
export function cutPackets(
  received: Uint8Array,
  { isStale = false, recordCount }: Circumstances,
): { found: Found[]; rest: Uint8Array } {
  const found: Found[] = []
  let rest = received
  let skipsUnfinished = isStale
  while (rest.length > 0) {
    const head = headOf(rest)
    if (head.kind === 'dump' && recordCount !== undefined) {
      const part = readDump(rest, recordCount)
      if (!part) break
      found.push(part)
      rest = part.rest
      if (!part.isOver) break
    } else if (head.kind === 'packet') {
      found.push({ packet: rest.slice(0, head.length) })
      rest = rest.subarray(head.length)
      skipsUnfinished = false
    } else if (head.kind === 'unfinished' && !skipsUnfinished) break
    else rest = rest.subarray(head.kind === 'noise' ? head.length : 1)
  }
  return { found, rest: rest.slice() }
}

function headOf(bytes: Uint8Array): Head {
  const [sync, letter, third] = bytes
  if (sync !== SYNC) {
    const next = bytes.indexOf(SYNC)
    return { kind: 'noise', length: next < 0 ? bytes.length : next }
  }
  if (bytes.length < 3) return { kind: 'unfinished' }
  if (letter === SYNC) return third === SYNC ? { kind: 'dump' } : { kind: 'noise', length: 1 }
  const length = lengthOf(bytes)
  if (length === 'none') return { kind: 'noise', length: 1 }
  return length !== undefined && length <= bytes.length ? { kind: 'packet', length } : { kind: 'unfinished' }
}

/**
 * Undefined until enough bytes have come; `none` if they begin no packet. Reports have their usual form even if they come
 * while the device is called into its bootloader.
 */
function lengthOf(bytes: Uint8Array): number | undefined | 'none' {
  const [, letter, third, fourth] = bytes
  if (letter === STATUS) return 3
  if (letter === DATA) return fourth === undefined ? undefined : 4 + third + 256 * fourth + SUM_BYTES
  if (BOOTLOADER_CODES.includes(letter)) {
    if (fourth === undefined) return undefined
    const length = 256 * third + fourth
    return length < SHORTEST_REPLY ? 'none' : length
  }
  const isCapital = letter >= 0x41 && letter <= 0x5a
  return isCapital ? 3 + third + SUM_BYTES : 'none'
}
