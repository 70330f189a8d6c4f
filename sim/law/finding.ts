import type { Log } from './log.ts'

export type Kind = 'shift' | 'break' | 'cycle' | 'day' | 'off duty' | 'day off'

export type Finding = {
  kind: Kind
  /** The first unlawful minute. */
  at: number
  /** Between these two, nobody can say what else it spoils. */
  from: number
  until: number
}

export const findingAt = (kind: Kind, at: number): Finding => ({ kind, at, from: at, until: at })

/** A country's law: what it finds in a log from a midnight on. */
export type Law = (log: Log, from: number) => Finding[]
