import { bytesToString } from '../../core/bytes/bytes.ts'

/** The device numbers its notifications in their first byte, from 0 to 255 and round again. */
export type PacketOrder = {
  /** The number of the last packet whose text was passed on; absent before the first. */
  lastNumber?: number
  /** Packets that came before their turn, in their order. */
  early: { idx: number; str: string }[]
  /** The beginning of a line whose end hasn't come yet. */
  begunLine: string
}

export const NO_PACKETS: PacketOrder = { early: [], begunLine: '' }

/** Up to so far behind the last number, a packet is a repeat. After 100, number 60 is one; 59 belongs to the next round. */
const REPEAT_REACH = 40
const FURTHEST_AHEAD = 254 - REPEAT_REACH
const LONGEST_LINE = 20_000

/**
 * Takes one packet, and returns the lines that it completes, in order. A missing packet is waited for until
 * `missingPacketMax` later ones were sent; then everything that waits is dropped, and the order begins anew.
 */
export function takePacket(
  order: PacketOrder,
  packet: Uint8Array,
  missingPacketMax: number,
): { order: PacketOrder; lines: string } {
  if (packet.length === 0) return { order, lines: '' }
  const [idx] = packet
  const last = order.lastNumber ?? idx - 1
  const gapBefore = (index: number) => (index - last - 1) & 255
  const waiting = order.early

  // If packets have waited for half a round, a number just behind the last one is no repeat: it is of the next round. It must not fill a gap
  // in this one, so the order begins anew below.
  const hasWaitedLong = waiting.some((other) => gapBefore(other.idx) > 128)
  const isRepeat = gapBefore(idx) > FURTHEST_AHEAD && !hasWaitedLong
  if (isRepeat || waiting.some((other) => other.idx === idx)) return { order, lines: '' }
  if (gapBefore(idx) > Math.min(Math.max(missingPacketMax, 0), FURTHEST_AHEAD))
    return { order: NO_PACKETS, lines: '' }

  const queue = [...waiting, { idx, str: bytesToString(packet.subarray(1)) }]
  queue.sort((one, other) => gapBefore(one.idx) - gapBefore(other.idx))
  let [text, passed] = [order.begunLine, 0]
  while (passed < queue.length && gapBefore(queue[passed].idx) === passed) text += queue[passed++].str
  const { lines, rest } = cutLines(text)
  const lastNumber = queue[passed - 1]?.idx ?? last
  return { order: { lastNumber, early: queue.slice(passed), begunLine: rest }, lines }
}

function cutLines(text: string): { lines: string; rest: string } {
  const lastEnd = text.lastIndexOf('\r\n')
  const length = lastEnd === -1 ? 0 : lastEnd + 2
  return { lines: text.slice(0, length), rest: text.length - length > LONGEST_LINE ? '' : text.slice(length) }
}
