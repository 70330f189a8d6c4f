// Tells which of the device's stored records to ask for. After number 65535 comes 0.

const LAST_NUMBER = 65535

/** The numbers of the device's oldest and newest record; both are -1 if it holds none. */
export type Held = { oldest: number; newest: number }

/** `Buffer: 100,110` */
export function parseBuffer(text: string): Held | undefined {
  const parts = /^Buffer:.\s*(-1|\d+)\s*,\s*(-1|\d+)\s*$/.exec(text)
  if (!parts) return undefined
  const [oldest, newest] = parts.slice(1).map(Number)
  return Math.max(oldest, newest) > LAST_NUMBER ? undefined : { oldest, newest }
}

const distance = (from: number, to: number) => (to - from + LAST_NUMBER + 1) % (LAST_NUMBER + 1)

export const numberAfter = (number: number) => (number + 1) % (LAST_NUMBER + 1)

/** Whether the device holds this record, and a newer one. */
export const isBeforeNewest = (number: number, { oldest, newest }: Held) =>
  distance(oldest, number) < distance(oldest, newest)

export const numbersFrom = (first: number, last: number) =>
  Array.from({ length: distance(first, last) + 1 }, (_, place) => (first + place) % (LAST_NUMBER + 1))

const MOST_AT_ONCE = 20

/** The numbers of the next round, oldest first. A round ends with 65535 at the latest; the next one then begins with 0. */
export function numbersToPull({ oldest, newest }: Held, getHistoryCnt: number): number[] {
  if (oldest < 0) return []
  const behind = (newest < oldest ? LAST_NUMBER : newest) - oldest
  const length = Math.min(1 + (behind > getHistoryCnt + 1 ? getHistoryCnt : behind), MOST_AT_ONCE)
  return Array.from({ length }, (_, place) => oldest + place)
}

/**
 * Leaves out the round's last record, with which the next round begins: so the device always keeps its newest one. Only 65535 is taken at
 * once, as the next round couldn't begin with 0 otherwise.
 */
export const numbersToAsk = (range: number[], { newest }: Held) =>
  range.at(-1) === LAST_NUMBER && newest !== LAST_NUMBER ? range : range.slice(0, -1)
