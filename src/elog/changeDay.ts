import { signal } from '../core/signal.ts'
import type { ElogRow, NewElogRow } from '../records/elogRow.ts'

/** What a plan makes of the rows it was given. New rows come from `newRow`, which knows what a row must hold. */
export type DayPlan = { inserts: NewElogRow[]; updates: ElogRow[]; deletes: ElogRow[] }

export const NO_CHANGE: DayPlan = { inserts: [], updates: [], deletes: [] }

/**
 * `locked`: a day that the plan would change is certified, and nothing was changed.
 * `failed`: the store could not take it. The change stays queued and is tried again, unless it was asked for `once`.
 */
export type DayChange = 'changed' | 'unchanged' | 'locked' | 'failed'

export type ChangeOptions = {
  /** The last log day of a change that spans several: it is one transaction all the same. */
  lastDay?: number
  /** The copy of a past day under edit, instead of the log itself. */
  table?: 'elogedit'
  /** For someone who waits for the answer and decides anew. */
  once?: true
}

/** The rows of a log day changed: the signed-in driver's, in the log itself. */
export const logChanged = signal<{ day: number }>()

/** The signed-in driver's rows of a log day, or of all log days up to `lastDay`, by start time. */
export async function readDay(_day: number, _options?: ChangeOptions): Promise<ElogRow[]> {
  return []
}

/**
 * The one door to the log's rows: reads the day, asks the plan what to change and stores all of that or none of it, one
 * change after the other. A changed day goes to the server again, whole.
 */
export async function changeDay(
  _day: number,
  _plan: (rows: ElogRow[]) => DayPlan,
  _options?: ChangeOptions,
): Promise<DayChange> {
  return 'unchanged'
}
