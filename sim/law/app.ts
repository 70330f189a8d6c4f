// What the app says of the same log.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import { DAY as FIRST_DAY, rowsOf } from '../../src/elog/testing/testLog.ts'
import { evaluate } from '../../src/hos/evaluate.ts'
import { toldTrack, USUAL_RULES } from '../../src/hos/testing/sampleLog.ts'
import type { Kind } from './judge.ts'
import { DAY, dayText, type Log } from './log.ts'

/** As the settings number them. */
export type AppRules = { isCanadian: boolean; cycle: number; restart: number }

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
export function appJudges(log: Log, midnight: number, { isCanadian, cycle, restart }: AppRules) {
  const first = Math.max(0, midnight - 14 * DAY)
  const rows = []
  for (let day = first; day < Math.min(midnight + 2 * DAY, log.length); day += DAY)
    rows.push(...rowsOf(dayText(log, day), dayDelta(FIRST_DAY, day / DAY)))
  const now = FIRST_DAY + log.length * MINUTE - 1
  const judgedDay = dayDelta(FIRST_DAY, midnight / DAY)
  const track = toldTrack(judgedDay, dayDelta(judgedDay, 2), isCanadian ? 'CA' : 'US')
  const both = (selection: number) => ({ us: selection, canadian: selection })
  const { violations, today } = evaluate(
    judgedDay,
    rows.map((row, index) => ({ ...row, rowid: index + 1 })),
    track.filter(({ ts }) => ts <= now),
    { ...USUAL_RULES, isCanadianRuleSet: isCanadian, cycle: both(cycle), restart: both(restart) },
    now,
  )!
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
