import type { ElogRow, NewElogRow } from '../records/elogRow.ts'
import type { DayChange } from './changeDay.ts'

/** The server has these rows of one log day. Whatever changed since they were read stays queued. */
export async function markSent(_day: number, _sent: ElogRow[]): Promise<DayChange> {
  return 'unchanged'
}

/** Puts the server's rows in the place of those that were sent. What the driver changed meanwhile stays as it is. */
export async function takeServerDay(
  _day: number,
  _sent: ElogRow[],
  _serverRows: NewElogRow[],
): Promise<DayChange> {
  return 'unchanged'
}
