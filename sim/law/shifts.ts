// Both countries count a shift from a whole rest, or from the first of two shorter rests that make up for one: a pair. The law leaves it to
// the driver which rests he means as a pair. So he is at fault only if no way to read his log makes it lawful.
import {
  HOUR,
  isAtHome,
  isDriving,
  isRest,
  isSleep,
  isWork,
  type Log,
  longestIn,
  runFrom,
  WAIT,
} from './log.ts'

/** In minutes. */
type Counts = { driven: number; worked: number; elapsed: number }
type Rest = { length: number; asleep: number; waited: number }

export type ShiftLaw = {
  wholeRest: number
  mayDrive: (shift: Counts) => boolean
  /** Only the time in the sleeper berth is a part of a pair. */
  isInBerthOnly: boolean
  isPair: (first: Rest, second: Rest) => boolean
}

export type Overrun = {
  /** `at`: when the last reading of the log became unlawful. `from`: the same for readings that owe no rest any more. */
  from: number
  at: number
  /** When the next whole rest begins. */
  until: number
}

/** One way to read the log since the last whole rest. The counts begin at that rest. */
type Reading = {
  /** The counts when the shift began. A rest that is no time of the shift moves them on. */
  shift: Counts
  /** The last part of a pair. While `isOwed`, the driver must still take the second part. */
  part?: Rest & { isOwed: boolean; end: Counts }
}

const RESTED: Reading = { shift: { driven: 0, worked: 0, elapsed: 0 } }
const SHORTEST_PART = 2 * HOUR

const later = (counts: Counts, minutes: number) => ({ ...counts, elapsed: counts.elapsed + minutes })

const between = (from: Counts, to: Counts): Counts => ({
  driven: to.driven - from.driven,
  worked: to.worked - from.worked,
  elapsed: to.elapsed - from.elapsed,
})

/** Finds the driving that goes beyond a shift, from a minute on. The log must end with a whole rest. */
export function overruns(log: Log, from: number, law: ShiftLaw): Overrun[] {
  const found: Overrun[] = []
  let readings = [RESTED]
  let now = { ...RESTED.shift }
  let blamed = { from: 0, at: 0 }

  for (let minute = lastWholeRest(log, from, law); minute < log.length; ) {
    const rested = runFrom(log, minute, isRest)
    if (rested >= law.wholeRest) {
      const last = restIn(log, minute, rested)
      const isLawful = readings.some(({ part }) => !part?.isOwed || law.isPair(part, last))
      if (!isLawful) found.push({ ...blamed, until: minute })
      readings = [RESTED]
      now = { ...RESTED.shift }
      minute += rested
      continue
    }

    const part = law.isInBerthOnly ? runFrom(log, minute, isSleep) : rested
    if (part >= SHORTEST_PART) {
      const rest = restIn(log, minute, part)
      now.elapsed += part - rest.waited
      const end = { ...now }
      readings = distinct(readings.flatMap((reading) => readingsAfter(reading, rest, end, law)))
      minute += part
      continue
    }

    const duty = log[minute]
    // The wait at a well is no time of the shift.
    if (duty !== WAIT) now.elapsed++
    if (isWork(duty)) now.worked++
    if (isDriving(duty)) {
      now.driven++
      const isLawful = ({ shift }: Reading) => !isAtHome(duty) || law.mayDrive(between(shift, now))
      const unlawful = readings.filter((reading) => !isLawful(reading))
      const isOwedNone = unlawful.some(({ part }) => !part?.isOwed)
      if (unlawful.length > 0) blamed = { from: isOwedNone ? minute : blamed.from, at: minute }
      readings = readings.filter(isLawful)
    }
    minute++
  }
  return found
}

const restIn = (log: Log, from: number, length: number): Rest => ({
  length,
  asleep: longestIn(log, from, from + length, isSleep),
  waited: [...log.slice(from, from + length)].filter((duty) => duty === WAIT).length,
})

/** A rest can be read in up to three ways: as time of the shift, as the second part of a pair, or as the first part of the next pair. */
function readingsAfter(reading: Reading, rest: Rest, end: Counts, { isPair }: ShiftLaw): Reading[] {
  const { shift, part } = reading
  const readings = [reading]
  if (part && isPair(part, rest))
    readings.push({
      shift: later(part.end, rest.length - rest.waited),
      part: { ...rest, isOwed: false, end },
    })
  if (!part?.isOwed)
    readings.push({ shift: later(shift, rest.length - rest.waited), part: { ...rest, isOwed: true, end } })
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
