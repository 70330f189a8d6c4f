// What the app says of the same log.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import { DAY as FIRST_DAY } from '../../src/elog/testing/testLog.ts'
import { evaluate } from '../../src/hos/evaluate.ts'
import type { Rules } from '../../src/hos/rules/rules.ts'
import { toldLog, toldTrack, USUAL_RULES } from '../../src/hos/testing/sampleLog.ts'
import type { GpsPoint } from '../../src/records/route/gpsList.ts'
import type { Kind } from './judge.ts'
import { ABROAD, DAY, DRIVE, isAbroad, type Log, storyText } from './log.ts'

/** As the settings number them. */
export type AppRules = { isCanadian: boolean; cycle: number; restart: number; more?: Partial<Rules> }

/** In minutes; undefined where the app shows none. */
export type HoursLeft = ReturnType<typeof appJudges>['left']

const KINDS: [RegExp, Kind][] = [
  [/^Less than 10 Hours Off Duty/, 'off duty'],
  [/^14 Day /, 'day off'],
  [/ Day Violation/, 'day'],
  [/ Week /, 'cycle'],
  [/ Break /, 'break'],
  [/ (Shift|Driving|On Duty) Violation/, 'shift'],
]

/** Judges the day that begins with a minute of the log. The end of the log is now. */
export function appJudges(log: Log, midnight: number, { isCanadian, cycle, restart, more }: AppRules) {
  const first = Math.max(0, midnight - 14 * DAY)
  const known = log.slice(first, midnight + 2 * DAY).replaceAll(ABROAD, DRIVE)
  const rows = toldLog(dayDelta(FIRST_DAY, first / DAY), storyText(known))
  const now = FIRST_DAY + log.length * MINUTE - 1
  const judgedDay = dayDelta(FIRST_DAY, midnight / DAY)
  const both = (selection: number) => ({ us: selection, canadian: selection })
  const evaluation = evaluate(
    judgedDay,
    rows,
    trackOf(log, first, isCanadian),
    { ...USUAL_RULES, isCanadianRuleSet: isCanadian, cycle: both(cycle), restart: both(restart), ...more },
    now,
  )!
  const { today } = evaluation
  const violations = evaluation.violations.filter(({ country }) => country === Number(isCanadian))
  const hours = isCanadian ? today?.canadian : today?.us
  const minutes = (time: number | undefined) => (time === undefined ? undefined : time / MINUTE)
  return {
    violations: violations.map(({ desc: text }) => ({
      text,
      kind: KINDS.find(([form]) => form.test(text))![1],
    })),
    left: {
      driving: minutes(hours?.driveHoursRemaining),
      shift: minutes(hours?.shiftHoursRemaining),
      cycle: minutes(hours?.cycleHoursRemaining),
      untilBreak: minutes(today?.untilBreak),
    },
  }
}

/** Two points wherever something else begins, and at each midnight. */
function trackOf(log: Log, first: number, isCanadian: boolean): GpsPoint[] {
  const points = []
  for (let minute = first; minute < log.length; minute++) {
    if (minute % DAY !== 0 && log[minute] === log[minute - 1]) continue
    const ts = FIRST_DAY + minute * MINUTE
    points.push(...toldTrack(ts, ts + 2 * MINUTE, isAbroad(log, minute + 1) === isCanadian ? 'US' : 'CA', 1))
  }
  return points
}
