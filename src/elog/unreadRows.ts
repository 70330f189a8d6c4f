// The server's log may hold rows that this phone can't read, of a newer version for example. The server replaces a log day by what the
// phone sends, and would lose those rows. So the phone keeps them as they came, and sends them with their day. It makes up no duty for
// their time.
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

/** The time of a day's unread duties. An unread row without a status may be one. */
export const unreadDuties = (day: number): Span[] =>
  unreadRowsOf(day)
    .filter(({ DUTYSTATUS }) => isDutyRow({ status: whole(DUTYSTATUS) ?? OFF_DUTY }))
    .map((row) => ({ starttime: startOf(row), endtime: Math.max(startOf(row), instant(row.ENDTIME) ?? 0) }))

/** Keeps the `unread` rows of the server's latest `list`, in place of older ones of the same days. False if they can't be stored. */
export async function keepUnread(unread: unknown[], list: unknown[]): Promise<boolean> {
  const days = new Set(list.map(dayOf))
  const rows = [...unreadRows().filter((row) => !days.has(dayOf(row))), ...unread.filter(startOf)]
  const text = rows.length > 0 ? JSON.stringify(rows) : ''
  // Stored anew even if it is the same text: the first time, the phone may have been too full to store it.
  return (!text && !configText('UNREAD_LOG_ROWS')) || storeSettings({ UNREAD_LOG_ROWS: text })
}
