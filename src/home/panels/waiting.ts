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
import { IS_WAITING } from '../../elog/rows/heard.ts'
import { phone } from '../../platform/phone.ts'
import type { Stop } from '../../platform/stop.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { earlierDays } from './earlierDays.ts'

const { after, cancel, every } = ownTimers()

/** `count`: log days, inspections, pictures and other records that the server lacks, or has in an older version. */
export const waiting = record(() => ({ count: 0, logChangedAt: 0 }))

const LOG = `(SELECT COUNT(DISTINCT logdate) FROM elog
  WHERE peopleid = ?1 AND ${IS_WAITING} AND (logdate < ?2 OR starttime > ?3))`

/** Counts changed log days, and the rows of all upload queues: a row is deleted once the server has it. */
const unsent = () =>
  `SELECT ${[LOG, ...allQueues().map((queue) => `(SELECT COUNT(*) FROM ${queue.table} WHERE ${isWaiting(queue)})`)].join(' + ')} AS count`

/** Today's log is sent every half hour at least. */
const LONGEST_SILENCE = 35 * MINUTE

/**
 * Each minute makes the present duty longer, and so its day unsent again. The page shouldn't say "1 waiting" all the time:
 * rows of today that began before the answered instant don't count. 0: all count.
 */
function serverHeardUntil(): number {
  // Today isn't sent until the earlier days have come.
  if (earlierDays.areMissing) return 0
  const lastUpload = uploads.todaySentAsOf
  const isInTouch = checkConnection() && timeSince(lastUpload) < LONGEST_SILENCE
  // A new row begins with the full minute, so it may seem older than an upload of that minute. `logChangedAt` is exact.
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
    // Rows are often stored or deleted several at a time: one count for all of them.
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
