/*
 * Keeps a live count of the records still to be sent. A change of the log, a timer and the start
 * itself each trigger one query, whose sum lands in the shared `waiting` record.
 */
import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { record } from '../core/record.ts'
import { checkConnection } from '../core/screen/connection.ts'
import { cancel, every } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { logChanged } from '../elog/changeDay.ts'
import { phone } from '../platform/phone.ts'
import type { Stop } from '../platform/stop.ts'

/** What the driver recorded and the server doesn't have yet. */
export const waiting = record(() => ({ count: 0 }))

/** Rows of the other tables are gone once the server has them. */
const UNSENT = `SELECT
  (SELECT COUNT(*) FROM elog WHERE peopleid = ? AND uploaded = 0) +
  (SELECT COUNT(*) FROM assetlog) + (SELECT COUNT(*) FROM signature) +
  (SELECT COUNT(*) FROM picture) + (SELECT COUNT(*) FROM sendqueue) AS count`

export function followWaiting(): Stop {
  const stops = [logChanged.on(countWaiting), phone.network.onChange(checkConnection)]
  checkConnection()
  void countWaiting()
  every('waiting records', 15 * SECOND, countWaiting)
  return () => {
    cancel('waiting records')
    for (const stop of stops) stop()
  }
}

async function countWaiting(): Promise<void> {
  const found = await db.tryRead<{ count: number }>(UNSENT, [getPeopleID()])
  // A failed read leaves the last count standing. The query has no FROM of its own, so a
  // successful one yields exactly one row, even when all the tables are empty.
  if (found.ok) waiting.count = found.value[0].count
}
