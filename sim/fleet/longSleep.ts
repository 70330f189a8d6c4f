// A phone sleeps over a whole log day, or longer.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import { isDuty } from '../weeks/audit.ts'
import { minuteAfter, note } from '../weeks/week.ts'
import type { Fleet, LogEntry, Trucker } from './fleet.ts'

export const LONG_SLEEP = 'one duty over a long sleep'

/** The shortest log day: in spring, when the clocks go forward. */
const WHOLE_DAY = 23 * HOUR

/**
 * Nobody works for so long: the driver has forgotten to go off duty. The log may show the sleep as On Duty or as rest, but all of it as one
 * of the two.
 */
export function tellLongSleep(fleet: Fleet, from: number): void {
  if (Date.now() - from < WHOLE_DAY) return
  for (const trucker of fleet.truckers)
    if (trucker.phone && trucker.duty === ON_DUTY) forgotToRest(trucker, from)
}

function forgotToRest(trucker: Trucker, from: number): void {
  const { app, diary, sayings } = trucker
  const now = Date.now()
  const duty = app.duty.currentDuty
  note(trucker, `had forgotten to go off duty, and finds ${duty}`)
  diary.write(minuteAfter(from), [ON_DUTY, OFF_DUTY])
  diary.write(minuteAfter(now), [duty])
  Object.assign(trucker, { duty, didAsleep: duty })
  const [at, until] = [minuteAfter(from) + MINUTE, now - 2 * MINUTE]
  const isThen = (row: LogEntry) => isDuty(row) && row.starttime < until && at < row.endtime
  const isIn = (rows: LogEntry[]) => new Set(rows.filter(isThen).map(({ status }) => status)).size === 1
  sayings.push({ kind: LONG_SLEEP, at, until, isIn })
}
