// Both countries count a shift from a whole rest, or from the first of two shorter ones that make up for it. Which rests a
// driver means as such a pair the law leaves to him: he is at fault only if no way to read his log makes it lawful.
import type { Finding } from './finding.ts'
import { HOUR, isDriving, isRest, isSleep, isWork, type Log, longestIn, runFrom } from './log.ts'

/** All in minutes. */
export type Counts = { driven: number; worked: number; elapsed: number }
type Rest = { length: number; asleep: number }

export type ShiftLaw = {
  wholeRest: number
  mayDrive: (shift: Counts) => boolean
  /** Only the time in the sleeper berth is a part of a pair. */
  isInBerthOnly: boolean
  isPair: (first: Rest, second: Rest) => boolean
}

type Reading = {
  /** Without the rests that are part of a pair. */
  shift: Counts
  /** The latest part of a pair. It is owed its second until that has been taken. */
  part?: Rest & { isOwed: boolean }
  sincePart: Counts
}

const NOTHING: Counts = { driven: 0, worked: 0, elapsed: 0 }
const RESTED: Reading = { shift: NOTHING, sincePart: NOTHING }
/** A rest that any driver takes sooner or later. What else a part is owed, only a sleep in the berth can give. */
const AWAKE: Rest = { length: 10 * HOUR, asleep: 0 }
const SHORTEST_PART = 2 * HOUR

const plus = (counts: Counts, more: Counts): Counts => ({
  driven: counts.driven + more.driven,
  worked: counts.worked + more.worked,
  elapsed: counts.elapsed + more.elapsed,
})

const passed = (reading: Reading, more: Counts): Reading => ({
  ...reading,
  shift: plus(reading.shift, more),
  sincePart: plus(reading.sincePart, more),
})

/** The log must end with a whole rest. */
export function shiftFindings(log: Log, from: number, law: ShiftLaw): Finding[] {
  const findings: Finding[] = []
  let readings = [RESTED]
  let [blamedFrom, blamedAt] = [0, 0]
  let minute = lastWholeRest(log, from, law)

  while (minute < log.length) {
    const rested = runFrom(log, minute, isRest)
    if (rested >= law.wholeRest) {
      const last = restIn(log, minute, rested)
      const isLawful = readings.some(({ part }) => !part?.isOwed || law.isPair(part, last))
      if (!isLawful) findings.push({ kind: 'shift', at: blamedAt, from: blamedFrom, until: minute })
      readings = [RESTED]
      minute += rested
      continue
    }

    const part = law.isInBerthOnly ? runFrom(log, minute, isSleep) : rested
    if (part >= SHORTEST_PART) {
      const rest = restIn(log, minute, part)
      readings = distinct(readings.flatMap((reading) => readingsAfter(reading, rest, law)))
      minute += part
      continue
    }

    const duty = log[minute]
    const more = { driven: Number(isDriving(duty)), worked: Number(isWork(duty)), elapsed: 1 }
    readings = readings.map((reading) => passed(reading, more))
    if (isDriving(duty)) {
      const [lawful, unlawful] = [true, false].map((may) =>
        readings.filter(({ shift }) => law.mayDrive(shift) === may),
      )
      if (unlawful.some(({ part }) => !part?.isOwed)) blamedFrom = minute
      if (unlawful.some(({ part }) => !part?.isOwed || law.isPair(part, AWAKE))) blamedAt = minute
      readings = lawful
    }
    minute++
  }
  return findings
}

const restIn = (log: Log, from: number, length: number): Rest => ({
  length,
  asleep: longestIn(log, from, from + length, isSleep),
})

function readingsAfter(reading: Reading, rest: Rest, { isPair }: ShiftLaw): Reading[] {
  const { shift, part, sincePart } = reading
  const readings = [passed(reading, { ...NOTHING, elapsed: rest.length })]
  if (part && isPair(part, rest))
    readings.push({ shift: sincePart, part: { ...rest, isOwed: false }, sincePart: NOTHING })
  if (!part?.isOwed) readings.push({ shift, part: { ...rest, isOwed: true }, sincePart: NOTHING })
  return readings
}

const distinct = (readings: Reading[]) => [
  ...new Map(readings.map((reading) => [JSON.stringify(reading), reading])).values(),
]

function lastWholeRest(log: Log, from: number, { wholeRest }: ShiftLaw): number {
  let rested = 0
  for (let minute = from - 1; minute >= 0; minute--) {
    rested = isRest(log[minute]) ? rested + 1 : 0
    if (rested === wholeRest) return minute
  }
  return 0
}
