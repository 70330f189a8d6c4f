import type { HoursLeft, hoursLeft } from '../records/hoursLeft.ts'
import { isExemptByHand } from './agricultureNotes.ts'
import { lengthOf } from './duties.ts'
import type { Finding } from './findings.ts'
import { missesDayOff } from './fourteenDays.ts'
import { hoursOf } from './judge.ts'
import type { LogDay } from './logDay.ts'
import type { Pass } from './pass.ts'
import { nextBreak } from './restBreak.ts'

/** What the driver may still do today. What a country's rules don't tell is absent. */
export type Today = Partial<Omit<typeof hoursLeft, 'us' | 'canadian'>> & {
  us?: Partial<HoursLeft>
  canadian?: Partial<HoursLeft>
  /** The driver claims the agriculture exemption for the running duty. */
  manualExemption?: boolean
}

export function usToday(log: LogDay, pass: Pass, findings: Finding[]): Today {
  const us = hoursOf(log, pass)
  const { driveHoursRemaining = 0, shiftHoursRemaining = 0, cycleHoursRemaining } = us
  const owesBreak = log.isComplete && findings.length === 0
  const left = { driving: driveHoursRemaining, shift: shiftHoursRemaining }
  return {
    us,
    manualExemption: log.own.slice(-1).some(isExemptByHand),
    nextBreak: owesBreak ? nextBreak(log, pass, left) : 0,
    ...splitToday(log, pass, cycleHoursRemaining),
  }
}

export const canadianToday = (log: LogDay, pass: Pass): Today => ({
  canadian: hoursOf(log, pass),
  forteenDayViolation: !pass.limits.isAlberta && missesDayOff(log),
})

/** A long sleeper-berth rest that waits for its counterpart, and the driving that is left until then. */
function splitToday({ isComplete }: LogDay, { shifts }: Pass, cycleLeft = Number.POSITIVE_INFINITY): Today {
  const { waiting } = shifts
  if (!waiting || !isComplete) return { resetSleep: 0, waitingOnSplit: 0, splitDrivingHoursRemaining: 0 }
  return {
    resetSleep: waiting.endtime,
    waitingOnSplit: lengthOf(waiting),
    splitDrivingHoursRemaining: Math.min(waiting.drivingLeft, cycleLeft),
  }
}
