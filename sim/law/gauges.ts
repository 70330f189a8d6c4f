import type { HoursLeft } from './app.ts'
import { type Kind, type Law, mayGoOn } from './judge.ts'
import { clock, DAY, DRIVE, HOUR, type Log, midnightBefore, OFF, ON } from './log.ts'
import { US_BUS } from './us.ts'

/** `detail` is worked out only for the simplest log. */
export type Difference = { sort: string; detail: () => string }

type Gauge = {
  name: keyof HoursLeft
  /** What a driver does who uses up these minutes. */
  use: (minutes: number) => Log
  /** The kinds of violations that this gauge must prevent. */
  counts: (kind: Kind) => boolean
}

const drive = (minutes: number) => DRIVE.repeat(minutes)
/** Time without a rest that counts, and with hardly any work. */
const wait = (minutes: number) => (ON + OFF.repeat(HOUR - 1)).repeat(minutes / HOUR + 1).slice(0, minutes)

const GAUGES: Gauge[] = [
  { name: 'driving', use: drive, counts: (kind) => kind !== 'break' },
  { name: 'cycle', use: drive, counts: (kind) => kind === 'cycle' },
  { name: 'untilBreak', use: drive, counts: (kind) => kind === 'break' },
  { name: 'shift', use: (minutes) => wait(minutes - 1) + DRIVE, counts: (kind) => kind === 'shift' },
]

/** The hours left must be all that the law allows, and no more. */
export const gaugeDifferences = (log: Log, left: HoursLeft, law: Law): Difference[] =>
  GAUGES.flatMap(({ name, use, counts }) => {
    if (name === 'untilBreak' && !law.days.break) return []
    const minutes = left[name]
    if (minutes === undefined) return [{ sort: `${name}: the app shows no hours`, detail: () => '' }]
    if (name === 'shift' && left.driving! < HOUR) return []

    // With passengers, only work counts as time of the shift.
    const used = (time: number) =>
      name === 'shift' && law === US_BUS ? ON.repeat(time - 1) + DRIVE : use(time)
    const may = (time: number) => time === 0 || mayGoOn(log, used(time), law, counts)
    const detail = () => `${clock(minutes)} in the app, ${clock(most(may))} by the law`
    if (!may(minutes)) return [{ sort: `${name}: more than the law allows`, detail }]
    // The app needn't promise the hours that midnight gives back to the cycle.
    const isBeforeMidnight = log.length + minutes < midnightBefore(log.length - 1) + DAY
    if (minutes === left.cycle && !isBeforeMidnight) return []
    return may(minutes + 1) ? [{ sort: `${name}: less than the law allows`, detail }] : []
  })

function most(may: (minutes: number) => boolean): number {
  let minutes = 0
  while (minutes < DAY && may(minutes + 1)) minutes++
  return minutes
}
