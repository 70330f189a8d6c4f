import { CANADIAN_RULES, type RuleCountry } from '../../core/cycles.ts'
import { dayDelta, dayLength, setToMidnightTz } from '../../core/time/clock.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { DRIVING, OFF_DUTY } from '../../records/log/elogRow.ts'
import type { HoursLeft, hoursLeft } from '../../records/log/hoursLeft.ts'
import { lengthOf, runsOf, timeIn } from '../duties.ts'
import type { Judged } from '../judge.ts'
import { missesDayOff } from '../limits/fourteenDays.ts'
import type { Pass } from '../limits/pass.ts'
import { nextBreak, untilBreak } from '../limits/restBreak.ts'
import type { LogDay } from '../logDay.ts'
import { isExemptByHand } from '../notes/agricultureNotes.ts'
import { countryAt } from '../rules/countries.ts'
import { hasNoLimits } from '../rules/rules.ts'
import { cycleHours } from './cycleLeft.ts'
import { shiftHours } from './shiftLeft.ts'

/** What the driver may still do today. What a country's rules don't tell is absent. */
export type Today = Shared & {
  ruleCountry?: RuleCountry
  us?: Partial<HoursLeft>
  canadian?: Partial<HoursLeft>
}

type Shared = Omit<typeof hoursLeft, 'us' | 'canadian' | 'ruleCountry' | 'takingBreak' | 'startOfCycle'> & {
  /** The driver claims the agriculture exemption for the running duty. */
  manualExemption: boolean
  /** Until a 30-minute break is due for who drives on; undefined where none is needed. */
  untilBreak: number | undefined
}

/** A country whose rules aren't asked today leaves nothing of yesterday standing. */
export const NOTHING_DUE: Shared = {
  nextBreak: 0,
  missingDutyDate: 0,
  untilBreak: undefined,
  manualExemption: false,
  forteenDayViolation: false,
  resetSleep: 0,
  waitingOnSplit: 0,
  splitDrivingHoursRemaining: 0,
}

export function todayOf(log: LogDay, us: Judged | undefined, canadian: Judged | undefined): Today {
  const missingDutyDate = firstHole(log, (us ?? canadian)?.pass.cycle.startedAt)
  const ruleCountry = countryAt(log.now, log.countries)
  const today: Today = {
    ...NOTHING_DUE,
    missingDutyDate,
    ruleCountry,
    ...(us && usToday(log, us)),
    ...(canadian && canadianToday(log, canadian)),
  }
  const [own, hours] = ruleCountry === CANADIAN_RULES ? [canadian, today.canadian] : [us, today.us]
  return { ...today, ...(own && splitToday(log, own.pass, hours?.driveHoursRemaining)) }
}

/** Work that a past day doesn't tell is missing in the hours of the cycle. Without yesterday's, nothing is left of the shift. */
function firstHole({ day, yesterday, duties, isComplete }: LogDay, startOfCycle = 0): number {
  const first = startOfCycle ? setToMidnightTz(startOfCycle) : day
  for (let date = first; date < day; date = dayDelta(date, 1))
    if (timeIn(duties, date, dayDelta(date, 1)) < dayLength(date)) return date
  return isComplete ? 0 : yesterday
}

function usToday(log: LogDay, { pass, violations }: Judged): Partial<Today> {
  const us = hoursOf(log, pass)
  const until = untilBreak(log, pass)
  const isAtWork = log.rules.now.duty >= DRIVING
  const left = { driving: us.driveHoursRemaining ?? 0, shift: us.shiftHoursRemaining ?? 0 }
  return {
    us,
    manualExemption: log.own.slice(-1).some(isExemptByHand),
    untilBreak: until,
    nextBreak: until && isAtWork && violations.length === 0 ? nextBreak(log, until, left) : 0,
  }
}

const canadianToday = (log: LogDay, { pass }: Judged): Partial<Today> => ({
  canadian: hoursOf(log, pass),
  forteenDayViolation: !pass.limits.cycle?.isProvincial && missesDayOff(log, log.nextDay),
})

/** Without yesterday's log, nobody knows a shift's hours. */
function hoursOf(log: LogDay, pass: Pass): Partial<HoursLeft> {
  const hours = { ...cycleHours(log, pass), startBreak: breakStart(log.duties) }
  if (!log.isComplete) return hours
  const shift = shiftHours(log, pass)
  const { cycleHoursRemaining = Number.POSITIVE_INFINITY } = hours
  return { ...hours, ...shift, driveHoursRemaining: Math.min(shift.driveHoursRemaining, cycleHoursRemaining) }
}

/** A break over midnight is one break. */
function breakStart(duties: DayRow[]): number {
  const run = runsOf(duties, ({ status }) => status === OFF_DUTY).at(-1)
  return run && run.at(-1) === duties.at(-1) ? run[0].starttime : 0
}

/** A rest in the sleeper berth that waits for its counterpart, and the driving that is left until then. */
function splitToday(
  { isComplete, rules }: LogDay,
  { shifts: { waiting } }: Pass,
  driving = 0,
): Partial<Today> {
  if (!waiting || !isComplete || hasNoLimits(rules)) return {}
  return {
    resetSleep: waiting.endtime,
    waitingOnSplit: lengthOf(waiting),
    splitDrivingHoursRemaining: driving,
  }
}
