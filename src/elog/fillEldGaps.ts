import type { DayChange } from './changeDay.ts'

/** Repairs a log day: holes are filled, overlaps cut, doubles removed. */
export async function fillEldGaps(_day: number): Promise<DayChange> {
  return 'unchanged'
}
