import { watch } from 'vue'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { beginText } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logChanged } from '../../elog/changeDay.ts'
import type { Stop } from '../../platform/stop.ts'
import { isClockFarBehind } from '../../recording/clock/trustedClock.ts'
import { duty } from '../../records/log/duty.ts'

const { cancel, every } = ownTimers()

/** `since`: begin of the present duty, also if that was yesterday. `place`: where it began; '' while the log doesn't tell. */
export const dutyClock = record(() => ({ since: Date.now(), now: Date.now(), place: '', isBehind: false }))

export const dutyElapsed = () => Math.max(0, dutyClock.now - dutyClock.since)

export const dutyBegin = () => beginText(dutyClock.since, dutyClock.now)

const DUTIES = 'FROM elog WHERE peopleid = ?2 AND status BETWEEN 0 AND 3'
const BEGIN = `SELECT since, city, state
  FROM (SELECT COALESCE(MAX(CASE WHEN status <> ?1 THEN endtime END), MIN(starttime)) AS since ${DUTIES})
  LEFT JOIN elog ON peopleid = ?2 AND status = ?1 AND starttime = since`

type Begin = { since: number | null; city: string | null; state: string | null }

export function followDutyClock(): Stop {
  tick()
  const stops = [
    // The log grows each minute. The clock ticks with it, so that the duty's length and the log's hours change together.
    logChanged.on(() => {
      tick()
      return readDutyBegin()
    }),
    watch(getPeopleID, readDutyBegin, { immediate: true }),
    // The page shows a new duty at once, before the log has it.
    watch(
      () => duty.currentDuty,
      () => Object.assign(dutyClock, { since: Date.now(), now: Date.now(), place: '' }),
      { flush: 'sync' },
    ),
  ]
  // Seldom, as each tick recomputes all that depends on the clock. The page shows whole minutes.
  every('duty clock', 15 * SECOND, tick)
  return () => {
    cancel('duty clock')
    for (const stop of stops) stop()
  }
}

function tick(): void {
  dutyClock.now = Date.now()
  dutyClock.isBehind = isClockFarBehind()
}

export async function readDutyBegin(): Promise<void> {
  const shown = duty.currentDuty
  const [begin] = await db.read<Begin>(BEGIN, [shown, getPeopleID()])
  // While the database answered, the driver may have changed his duty.
  if (!begin || shown !== duty.currentDuty) return
  dutyClock.since = begin.since ?? Date.now()
  dutyClock.place = begin.city ? [begin.city, begin.state].filter(Boolean).join(', ') : ''
}
