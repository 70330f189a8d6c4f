import { DAY, DRIVE, isRest, type Log, midnightBefore, OFF, SLEEP } from './log.ts'
import { type Overrun, overruns, type ShiftLaw } from './shifts.ts'

/** Returns the first unlawful minute of the day that begins at this midnight. */
export type DayRule = (log: Log, midnight: number) => number | undefined
export type Kind = 'shift' | 'break' | 'cycle' | 'day' | 'off duty' | 'day off'
export type Law = { shift: ShiftLaw; days: Partial<Record<Kind, DayRule>>; hasNoBerth?: true }

export type Finding = Overrun & { kind: Kind }

const ANY = () => true

/**
 * What the law finds wrong from a midnight on. After the log's end, the driver is taken to be off duty for a day, or in the berth where
 * only a sleep there could make up for a short rest before.
 */
export function findings(log: Log, from: number, law: Law, counts: (kind: Kind) => boolean = ANY): Finding[] {
  const { isInBerthOnly, wholeRest } = law.shift
  const isRested = [...log.slice(-wholeRest)].every(isRest)
  const whole = log + (isInBerthOnly && !isRested ? SLEEP : OFF).repeat(DAY)
  const found = counts('shift') ? overruns(whole, from, law.shift) : []
  const ofShifts = found.map((overrun) => ({ kind: 'shift' as const, ...overrun }))
  const ofDays = Object.entries(law.days).flatMap(([name, rule]) => {
    const kind = name as Kind
    const days = counts(kind) ? midnights(from, log.length) : []
    return days.flatMap((midnight) => {
      const at = rule(whole, midnight)
      return at === undefined ? [] : [{ kind, at, from: at, until: at }]
    })
  })
  return [...ofShifts, ...ofDays]
}

const midnights = (from: number, to: number) =>
  Array.from({ length: Math.ceil((to - from) / DAY) }, (_, index) => from + index * DAY)

/** Whether the driver does nothing wrong if he goes on with `next`, and is off duty from then on. */
export const mayGoOn = (log: Log, next: Log, law: Law, counts?: (kind: Kind) => boolean) =>
  findings(log + next, midnightBefore(log.length), law, counts).every(
    ({ kind, until }) => kind !== 'off duty' && until < log.length,
  )

/** How many minutes the driver may drive before this `rest`: those that he `wanted`, or as many as are lawful. */
export function lawfulDriving(log: Log, rest: Log, law: Law, wanted: number): number {
  let [lawful, unlawful] = [0, wanted + 1]
  let next = wanted
  while (unlawful - lawful > 1) {
    if (mayGoOn(log, DRIVE.repeat(next) + rest, law)) lawful = next
    else unlawful = next
    next = Math.floor((lawful + unlawful) / 2)
  }
  return lawful
}
