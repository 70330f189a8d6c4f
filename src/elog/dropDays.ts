import type { ElogRow } from '../records/elogRow.ts'
import { changeDay, type DayChange, NO_CHANGE } from './changeDay.ts'

const ALL_DAYS = { lastDay: Number.MAX_SAFE_INTEGER, fromServer: true }

/** Takes every log day off the phone that the server holds whole. A day with anything unsent stays. */
export const dropSentDays = (): Promise<DayChange> => changeDay(0, planSentDays, ALL_DAYS)

export function planSentDays(rows: ElogRow[]) {
  const unsent = new Set(rows.filter(({ uploaded }) => uploaded === 0).map(({ logdate }) => logdate))
  return { ...NO_CHANGE, deletes: rows.filter(({ logdate }) => !unsent.has(logdate)) }
}

/** For a driver who has gone on with his log on another device: what this one still held is out of date. */
export const dropLog = (): Promise<DayChange> =>
  changeDay(0, (rows) => ({ ...NO_CHANGE, deletes: rows }), ALL_DAYS)
