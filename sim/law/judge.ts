import { DAY, DRIVE, isRest, type Log, midnightBefore, OFF, SLEEP } from './log.ts'
import { type Overrun, overruns, type ShiftLaw } from './shifts.ts'

/** Answers with the first unlawful minute of the day that begins at a midnight. */
export type DayRule = (log: Log, midnight: number) => number | undefined
export type Kind = 'shift' | 'break' | 'cycle' | 'day' | 'off duty' | 'day off'
export type Law = { shift: ShiftLaw; days: Partial<Record<Kind, DayRule>>; hasNoBerth?: true }

export type Finding = Overrun & { kind: Kind }

const ANY = () => true

/**
 * What the law finds from a midnight on. Behind its end the log goes on off duty: nobody is taken to sleep in the berth who
 * hasn't done so yet. Where only that makes up for a short rest, who has taken one there does so again, unless he has had a whole
 * rest elsewhere.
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

/** Who goes on like that, and then goes off duty, does nothing wrong by it. */
export const mayGoOn = (log: Log, next: Log, law: Law, counts?: (kind: Kind) => boolean) =>
  findings(log + next, midnightBefore(log.length), law, counts).every(
    ({ kind, until }) => kind !== 'off duty' && until < log.length,
  )

/** As long as he wants, or until the law would find something in spite of the rest behind it. */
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
