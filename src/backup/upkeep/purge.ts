import { db } from '../../config/db.ts'
import { getUserID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { DAYS_KEPT, dropRowsBefore } from '../../elog/wholeDays.ts'
import { advanceAgingTime } from './agingTime.ts'

/** For how many days each table keeps its rows, sent or not. */
const KEPT = [
  // The readings of OBD-II adapters and J1939 devices. The app never reads them again.
  { table: 'obddata', days: 0 },
  { table: 'histdump', time: 'rectime', days: 1 },
  { table: 'hist', time: 'rectime', days: 1 },
  { table: 'eventlog', time: 'rectime', days: 31 },
  // `recordtime` decides. `transtime`, which is never later, is there to find the rows: only it has an index.
  { table: 'periodic', time: 'recordtime', found: 'transtime', days: DAYS_KEPT },
  { table: 'enginetrans', time: 'recordtime', days: 31 },
  { table: 'unassigned_reviewed', time: 'endtime', days: 14 },
  { table: 'gpslog', time: 'timestamp', days: 7 },
  { table: 'citylocation', time: 'datetime', days: 7 },
]

export async function cleanRecords(): Promise<void> {
  if (getUserID() === '') return
  const now = await advanceAgingTime()
  for (const { table, days, ...columns } of KEPT) {
    const tests = Object.values(columns).map((column) => `${column} < ?1`)
    const limit = tests.length > 0 ? [now - days * DAY_UNIX] : []
    void db.write(`DELETE FROM ${table} ${tests.length > 0 ? `WHERE ${tests.join(' AND ')}` : ''}`, limit)
  }
  const oldest = dayDelta(now, -DAYS_KEPT)
  await dropRowsBefore(oldest)
  deviceLog(`uploadELD: Clean out old logs ${oldest}`)
}
