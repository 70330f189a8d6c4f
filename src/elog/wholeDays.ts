import type { ElogRow } from '../records/log/elogRow.ts'
import { type CarriersIDs, carriersIDIn } from '../server/lists/localIDs.ts'
import { type ChangeOptions, changeDay, type DayChange, IN_STEP_WITH_SERVER, NO_CHANGE } from './changeDay.ts'
import { planTo } from './rows/dayRows.ts'
import { goesAgain, isWaiting } from './rows/heard.ts'

/** How many days of his log a driver must be able to show. The phone keeps them, and their backups. */
export const DAYS_KEPT = 183

/** `once`: tried again later, the change would also delete what has been recorded since. */
const ALL_DAYS = { lastDay: Number.MAX_SAFE_INTEGER, ...IN_STEP_WITH_SERVER, once: true }

/** Without its rows, a day needs no copy of what phone and carrier last agreed on. */
const DROP_NEEDLESS_COPIES = {
  sql: `DELETE FROM agreed WHERE what IN ('log', 'sent')
    AND NOT EXISTS (SELECT 1 FROM elog WHERE peopleid = agreed.peopleid AND logdate = agreed.day)`,
}

const drop = (
  choose: (rows: ElogRow[]) => ElogRow[],
  options: Pick<ChangeOptions, 'lastDay' | 'mayCutDriving'>,
): Promise<DayChange> =>
  changeDay(0, (rows) => ({ ...NO_CHANGE, deletes: choose(rows) }), {
    ...ALL_DAYS,
    alongside: [DROP_NEEDLESS_COPIES],
    ...options,
  })

/** Deletes the log days up to `lastDay` from the phone. A day with an unsent row stays. */
export const dropSentDays = (lastDay = Number.MAX_SAFE_INTEGER): Promise<DayChange> =>
  drop(rowsOfSentDays, { lastDay, mayCutDriving: 'kept by the server' })

function rowsOfSentDays(rows: ElogRow[]): ElogRow[] {
  const waiting = new Set(rows.filter(isWaiting).map(({ logdate }) => logdate))
  return rows.filter(({ logdate }) => !waiting.has(logdate))
}

/** Deletes what is older than the phone must keep. The server keeps it for longer. */
export const dropRowsBefore = (time: number): Promise<DayChange> =>
  drop((rows) => rows.filter(({ starttime }) => starttime < time), {
    lastDay: time,
    mayCutDriving: 'kept by the server',
  })

/** Deletes the driver's whole log from the phone, on the carrier's order. */
export const dropLog = (): Promise<DayChange> => drop((rows) => rows, { mayCutDriving: 'copy of the server' })

/** Sends these log days again, whole. */
export const queueAgain = (day: number, lastDay: number): Promise<DayChange> =>
  changeDay(day, (rows) => planTo(rows, rows.map(goesAgain)), { lastDay, ...IN_STEP_WITH_SERVER })

/** Puts the carrier's ids in place of the phone's, for trucks and trailers that were made on the phone. Their days are sent again. */
export const replaceIDsInLog = (ids: CarriersIDs): Promise<DayChange> =>
  changeDay(0, (rows) => planCarriersIDs(rows, ids), {
    ...ALL_DAYS,
    asGiven: false,
  })

function planCarriersIDs(rows: ElogRow[], ids: CarriersIDs) {
  const isReplaced = (id: number | null) => id !== null && ids.has(id)
  const carriersID = (id: number | null) => (id === null ? null : carriersIDIn(ids)(id))
  const updates = rows
    .filter(({ assetid, inspectionassetid }) => isReplaced(assetid) || isReplaced(inspectionassetid))
    .map((row) => ({
      ...row,
      assetid: carriersID(row.assetid),
      inspectionassetid: carriersID(row.inspectionassetid),
    }))
  return { ...NO_CHANGE, updates }
}
