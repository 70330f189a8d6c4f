import { watch } from 'vue'
import { db, stored } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { allQueues, isWaiting } from '../../core/queues.ts'
import { record } from '../../core/record.ts'
import { checkConnection, connection } from '../../core/screen/connection.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { logChanged } from '../../elog/changeDay.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { earlierDays } from './earlierDays.ts'

const { after, cancel, every } = ownTimers()

/** Log days, inspections, pictures and the like that the server doesn't have yet, or not as they are now. */
export const waiting = record(() => ({ count: 0, logChangedAt: 0 }))

const LOG = `(SELECT COUNT(DISTINCT logdate) FROM elog
  WHERE peopleid = ?1 AND uploaded <> 1 AND (logdate < ?2 OR starttime > ?3))`

/** Rows of the queues are gone once the server has them. */
const unsent = () =>
  `SELECT ${[LOG, ...allQueues().map((queue) => `(SELECT COUNT(*) FROM ${queue.table} WHERE ${isWaiting(queue)})`)].join(' + ')} AS count`

/** The log goes up every half hour at least. */
const LONGEST_SILENCE = 35 * MINUTE

/** Each minute lengthens the running duty and queues its day again: no news for a server that has just heard of it. */
function serverHeardUntil(): number {
  // Today is held back until they have come.
  if (earlierDays.areMissing) return 0
  const lastUpload = uploads.todaySentAsOf
  const isInTouch = checkConnection() && timeSince(lastUpload) < LONGEST_SILENCE
  // A new row begins with its minute, so it may seem older than the last upload.
  return isInTouch && lastUpload >= waiting.logChangedAt ? lastUpload : 0
}

export function followWaiting(): Stop {
  const queues = new RegExp(
    `\\b(${allQueues()
      .map(({ table }) => table)
      .join('|')})\\b`,
  )
  const stops = [
    logChanged.on(({ isNews }) => {
      if (isNews) waiting.logChangedAt = Date.now()
      void countWaiting()
    }),
    // Several go into a queue in one breath, and leave it so.
    stored.on((statements) => {
      if (statements.some(({ sql }) => queues.test(sql))) after('queues', SECOND / 4, countWaiting)
    }),
    phone.network.onChange(checkConnection),
    watch(() => [uploads.todaySentAsOf, connection.lastConnectTime], countWaiting),
  ]
  checkConnection()
  void countWaiting()
  every('waiting records', 30 * SECOND, countWaiting)
  return () => {
    cancel('waiting records')
    cancel('queues')
    for (const stop of stops) stop()
  }
}

async function countWaiting(): Promise<void> {
  const values = [getPeopleID(), todayMidnight(), serverHeardUntil()]
  const found = await db.tryRead<{ count: number }>(unsent(), values)
  if (found.ok) waiting.count = found.value[0].count
}
