// Which of the device's stored records to ask for. Their numbers run to 65535 and begin again at 0.

const LAST_NUMBER = 65535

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

/** The last of a round waits for the next, so the device's newest record stays; but the wrap is passed only by taking it. */
export const numbersToAsk = (range: number[], { newest }: Held) =>
  range.at(-1) === LAST_NUMBER && newest !== LAST_NUMBER ? range : range.slice(0, -1)
