// Log rows of the server's that this phone can't read. The server takes a log day as a whole, and would lose them by it: so
// they go back with their day as they came, and the time that they tell isn't made up here.
import { configText, storeSettings } from '../config/settings.ts'
import { setToMidnightTz } from '../core/time/clock.ts'
import { fromJson } from '../core/values.ts'
import { OFF_DUTY } from '../records/log/elogRow.ts'
import { listOf, objectOf } from '../server/fields.ts'
import { instant, whole } from '../server/reader.ts'
import { isDutyRow, type Span } from './rows/dayRows.ts'

const unreadRows = () => listOf(fromJson(configText('UNREAD_LOG_ROWS'))).map(objectOf)

const startOf = (row: unknown) => instant(objectOf(row).STARTTIME) ?? 0
const dayOf = (row: unknown) => setToMidnightTz(startOf(row))

export const unreadRowsOf = (day: number) => unreadRows().filter((row) => dayOf(row) === day)

export function isKeptUnread(row: unknown): boolean {
  const text = JSON.stringify(row)
  return unreadRows().some((kept) => JSON.stringify(kept) === text)
}

/** The time of a day's duties that only the server knows. A row without a status may be a duty. */
export const unreadDuties = (day: number): Span[] =>
  unreadRowsOf(day)
    .filter(({ DUTYSTATUS }) => isDutyRow({ status: whole(DUTYSTATUS) ?? OFF_DUTY }))
    .map((row) => ({ starttime: startOf(row), endtime: Math.max(startOf(row), instant(row.ENDTIME) ?? 0) }))

/** `list` is the server's latest word on the days that it tells; `unread` is what of it can't be read. False while it isn't stored. */
export async function keepUnread(unread: unknown[], list: unknown[]): Promise<boolean> {
  const told = new Set(list.map(dayOf))
  const rows = [...unreadRows().filter((row) => !told.has(dayOf(row))), ...unread.filter(startOf)]
  const text = rows.length > 0 ? JSON.stringify(rows) : ''
  // Also the same text once more: the first time it may still be on its way to a full phone.
  return (!text && !configText('UNREAD_LOG_ROWS')) || storeSettings({ UNREAD_LOG_ROWS: text })
}
