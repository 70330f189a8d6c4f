import type { Log } from './log.ts'

export type Kind = 'shift' | 'break' | 'cycle' | 'day' | 'off duty' | 'day off'

/** The first unlawful minute, and until when nobody can say what else it spoils. */
export type Finding = { kind: Kind; at: number; until: number }

/** A country's law: what it finds in a log from a midnight on. */
export type Law = (log: Log, from: number) => Finding[]
