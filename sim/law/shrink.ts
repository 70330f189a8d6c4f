import { type Case, differences } from './differences.ts'
import { DAYS_BEFORE } from './driver.ts'
import { DAY, HOUR, type Log, OFF, type Part, partsOf } from './log.ts'

const BEGINNING = DAYS_BEFORE * DAY

const logOf = (parts: Part[]): Log =>
  OFF.repeat(BEGINNING) + parts.map(({ duty, length }) => duty.repeat(length)).join('')

/** The fewer parts the better, then the rounder their lengths. */
const weight = (log: Log) =>
  partsOf(log.slice(BEGINNING)).reduce(
    (sum, { length }) => sum + 1000 + roughness(length) * 50 + length / HOUR,
    0,
  )
const roughness = (length: number) => [HOUR, 30, 15, 5, 1].findIndex((step) => length % step === 0)

function* simpler(parts: Part[]): Generator<Part[]> {
  for (let count = parts.length; count >= 1; count = Math.floor(count / 2))
    for (let at = 0; at + count <= parts.length; at += count) yield parts.toSpliced(at, count)
  for (const [at, { duty, length }] of parts.entries()) {
    if (duty !== OFF) yield parts.with(at, { duty: OFF, length })
    const rounder = [HOUR, 30, 15, 5].flatMap((step) => [
      Math.floor(length / step) * step,
      Math.ceil(length / step) * step,
    ])
    for (const next of [...rounder, length - HOUR, length - 15])
      if (next > 0 && next !== length) yield parts.with(at, { duty, length: next })
  }
}

/** The simplest log of which law and app differ in the same way. */
export function shrunk(found: Case, sort: string): Case {
  let best = found
  for (let isSimpler = true; isSimpler; ) {
    isSimpler = false
    for (const parts of simpler(partsOf(best.log.slice(BEGINNING)))) {
      const log = logOf(parts)
      const next = { ...best, log }
      if (log.length <= BEGINNING + next.ago * DAY || weight(log) >= weight(best.log)) continue
      if (!differences(next).some((difference) => difference.sort === sort)) continue
      best = next
      isSimpler = true
      break
    }
  }
  return best
}
