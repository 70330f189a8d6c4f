// Has the app judge a log of the law's form.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import type { Span } from '../../src/elog/rows/dayRows.ts'
import { DAY as FIRST_DAY } from '../../src/elog/testing/testLog.ts'
import { evaluate } from '../../src/hos/evaluate.ts'
import type { Rules } from '../../src/hos/rules/rules.ts'
import { toldLog, toldTrack, USUAL_RULES } from '../../src/hos/testing/sampleLog.ts'
import type { GpsPoint } from '../../src/records/route/gpsList.ts'
import { kindOf } from './kinds.ts'
import { DAY, DRIVE, EXEMPT, isAbroad, isDriving, isExemptAt, type Log, partsOf, storyText } from './log.ts'

/** The numbers are those of the app's settings. */
export type AppRules = {
  isCanadian: boolean
  cycle: number
  restart: number
  isTeam?: boolean
  more?: Partial<Rules>
}

/** In minutes; undefined where the app shows none. */
export type HoursLeft = ReturnType<typeof appJudges>['left']

/** Judges the day that begins at this midnight. Now is the end of the log. */
export function appJudges(
  log: Log,
  midnight: number,
  { isCanadian, cycle, restart, isTeam, more }: AppRules,
) {
  const first = Math.max(0, midnight - 14 * DAY)
  const known = log.slice(first, midnight + 4 * DAY).replaceAll(/[ax]/g, DRIVE)
  // The rows tell no place: only the track says in which country the driver was.
  const rows = toldLog(dayDelta(FIRST_DAY, first / DAY), storyText(known)).map((row) => ({
    ...row,
    lat: '0',
  }))
  const now = FIRST_DAY + log.length * MINUTE - 1
  const judgedDay = dayDelta(FIRST_DAY, midnight / DAY)
  const both = (selection: number) => ({ us: selection, canadian: selection })
  const evaluation = evaluate(
    judgedDay,
    rows,
    trackOf(log, first, isCanadian),
    {
      ...USUAL_RULES,
      isCanadianRuleSet: isCanadian,
      cycle: both(cycle),
      restart: both(restart),
      isExempt: isExemptAt(log, Math.min(log.length, midnight + DAY)),
      exemptions: exemptionsIn(log),
      teamDays: isTeam ? rows.map(({ logdate }) => logdate) : [],
      ...more,
    },
    now,
  )!
  const { today } = evaluation
  const violations = evaluation.violations.filter(({ country }) => country === Number(isCanadian))
  const hours = isCanadian ? today?.canadian : today?.us
  const minutes = (time: number | undefined) => (time === undefined ? undefined : time / MINUTE)
  return {
    violations: violations.map(({ desc: text }) => ({
      text,
      kind: kindOf(text),
    })),
    left: {
      driving: minutes(hours?.driveHoursRemaining),
      shift: minutes(hours?.shiftHoursRemaining),
      cycle: minutes(hours?.cycleHoursRemaining),
      untilBreak: minutes(today?.untilBreak),
    },
  }
}

const timeOf = (minute: number) => FIRST_DAY + minute * MINUTE

function exemptionsIn(log: Log): Span[] {
  let at = 0
  return partsOf(log).flatMap(({ duty, length }) => {
    at += length
    return duty === EXEMPT ? [{ starttime: timeOf(at - length), endtime: timeOf(at) }] : []
  })
}

/** Two points wherever the truck sets off or halts: while it stands, no phone tells its position. */
function trackOf(log: Log, first: number, isCanadian: boolean): GpsPoint[] {
  const points = []
  for (let minute = first; minute < log.length; minute++) {
    const moves = isDriving(log[minute]) || isDriving(log[minute - 1])
    if (minute > first && (!moves || log[minute] === log[minute - 1])) continue
    const ts = timeOf(minute)
    points.push(...toldTrack(ts, ts + 2 * MINUTE, isAbroad(log, minute + 1) === isCanadian ? 'US' : 'CA', 1))
  }
  return points
}
