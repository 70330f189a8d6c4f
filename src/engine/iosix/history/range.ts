// Which of the device's stored records to ask for. Their numbers run to 65535 and begin again at 0.

export const LAST_NUMBER = 65535

/** Both -1 while it holds none. */
export type Held = { oldest: number; newest: number }

/** `Buffer: 100,110` */
export function parseBuffer(text: string): Held | undefined {
  const parts = /^Buffer:.\s*(-1|\d+)\s*,\s*(-1|\d+)\s*$/.exec(text)
  if (!parts) return undefined
  const [oldest, newest] = parts.slice(1).map(Number)
  return Math.max(oldest, newest) > LAST_NUMBER ? undefined : { oldest, newest }
}

const MOST_AT_ONCE = 20

/** Oldest first. A round never passes the wrap; the next one begins behind it. */
export function numbersToPull({ oldest, newest }: Held, getHistoryCnt: number): number[] {
  if (oldest < 0 || newest < 0) return []
  const behind = (newest < oldest ? LAST_NUMBER : newest) - oldest
  const length = Math.min(1 + (behind > getHistoryCnt + 1 ? getHistoryCnt : behind), MOST_AT_ONCE)
  return Array.from({ length }, (_, place) => oldest + place)
}

/** The last of a round stays on the device, which is never emptied; but the wrap is passed only by taking it. */
export const mayAskFirstOf = (queue: number[]) => queue.length > 1 || queue[0] === LAST_NUMBER
