import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import type { Stop } from '../../platform/stop.ts'

const { cancel, every } = ownTimers()

/** The page's time, for texts that count down and for parts that only today has. */
export const pageClock = record(() => ({ now: Date.now(), today: todayMidnight() }))

const tick = () => Object.assign(pageClock, { now: Date.now(), today: todayMidnight() })

export function followClock(): Stop {
  tick()
  every('clock of the log page', 5 * SECOND, tick)
  return () => cancel('clock of the log page')
}
