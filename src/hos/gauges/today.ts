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

/** What the driver may still do today. Values that a country's rules don't know are absent. */
export type Today = Shared & {
  ruleCountry?: RuleCountry
  us?: Partial<HoursLeft>
  canadian?: Partial<HoursLeft>
}

type Shared = Omit<typeof hoursLeft, 'us' | 'canadian' | 'ruleCountry' | 'takingBreak' | 'startOfCycle'> & {
  /** The driver claims the agriculture exemption for the running duty. */
  manualExemption: boolean
  /** In ms, until the 30-minute break is due if the driver drives on; undefined where none is needed. */
  untilBreak: number | undefined
}

/** What counts where today's rules say nothing else. Without it, a value of yesterday's would stay. */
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

/**
 * The first log day of the cycle that has a hole; 0 if none has. The hole may hide work, and the cycle would seem to
 * have more hours left. Without all of yesterday the hours of the shift aren't known either.
 */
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

/** Only the cycle's hours where yesterday's log has a hole: the present shift may have begun in it. */
function hoursOf(log: LogDay, pass: Pass): Partial<HoursLeft> {
  const hours = { ...cycleHours(log, pass), startBreak: breakStart(log.duties) }
  if (!log.isComplete) return hours
  const shift = shiftHours(log, pass)
  const { cycleHoursRemaining = Number.POSITIVE_INFINITY } = hours
  return { ...hours, ...shift, driveHoursRemaining: Math.min(shift.driveHoursRemaining, cycleHoursRemaining) }
}

/** When the present time off duty began, be it before midnight; 0 if the driver is not off duty. */
function breakStart(duties: DayRow[]): number {
  const run = runsOf(duties, ({ status }) => status === OFF_DUTY).at(-1)
  return run && run.at(-1) === duties.at(-1) ? run[0].starttime : 0
}

/** The first rest of an open split, and the driving that is left until the second one. */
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
