import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { getHomeTimeZone } from '../core/time/clock.ts'
import { type ElogRow, RECORDED } from '../records/log/elogRow.ts'
import { changeDay, IN_STEP_WITH_SERVER, NO_CHANGE } from './changeDay.ts'
import { certifiedDays, type DayPlan } from './rows/dayRows.ts'
import { NOBODY } from './rows/elogTable.ts'
import { UNHEARD } from './rows/heard.ts'
import { NO_ZONE } from './rows/newRow.ts'

const INCOMPLETE_DAYS = `SELECT MIN(logdate) AS first, MAX(logdate) AS last FROM elog
  WHERE peopleid = ${NOBODY} OR (peopleid = ? AND (eventstatus IS NULL OR timezone = ${NO_ZONE}))`

/** Completes rows of earlier versions of the app. Rows without a driver become the signed-in driver's. */
export async function adoptRows(): Promise<void> {
  const driver = getPeopleID()
  if (driver <= 0) return
  const [days] = await db.read<{ first: number | null; last: number }>(INCOMPLETE_DAYS, [driver])
  if (!days || days.first === null) return
  const zone = getHomeTimeZone()
  const options = { lastDay: days.last, withOwnerless: true, ...IN_STEP_WITH_SERVER, once: true }
  await changeDay(days.first, (rows) => planAdoption(rows, zone), options)
}

function planAdoption(rows: ElogRow[], zone: number): DayPlan {
  const certified = certifiedDays(rows.filter(({ peopleid }) => peopleid !== NOBODY))
  const updates = rows
    .filter((row) => isIncomplete(row) && !certified.has(row.logdate))
    .map((row) => ({
      ...row,
      eventstatus: row.eventstatus ?? RECORDED,
      timezone: row.timezone === NO_ZONE ? zone : row.timezone,
      uploaded: row.peopleid === NOBODY ? UNHEARD : row.uploaded,
    }))
  return { ...NO_CHANGE, updates }
}

const isIncomplete = ({ peopleid, eventstatus, timezone }: ElogRow) =>
  peopleid === NOBODY || eventstatus === null || timezone === NO_ZONE
