import { expect } from 'vitest'
import { dayDelta, instantOf, setHomeTimeZone, setToMidnightTz } from '../../core/time/clock.ts'
import { msToHHMM } from '../../core/time/dateTexts.ts'
import { NO_CHANGE } from '../../elog/changeDay.ts'
import { type Authority, setAuthority } from '../../elog/rows/authority.ts'
import { byStart, type DayPlan, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { evaluate } from '../evaluate.ts'
import type { Rules } from '../rules/rules.ts'
import { toldLog, toldTrack, USUAL_RULES } from './sampleLog.ts'

// For tests: what the rules say to a driver's story.

setHomeTimeZone(-6, false)
export const MONDAY = instantOf({ year: 2024, month: 6, day: 10 })
export const TUESDAY = dayDelta(MONDAY, 1)

export type Story = {
  /** From Monday's midnight to now. */
  log: string
  rules?: Partial<Rules>
  in?: 'US' | 'CA'
  /** How many days before today the judged day lies. */
  ago?: number
  /** Marks of a day, each with its status and its weekday from 0. */
  marks?: { status: number; weekDay: number }[]
  /** What the driver claims in each of his duties. */
  claims?: Partial<Authority>
  /** The midnight with which the log begins. */
  from?: number
  track?: GpsPoint[]
  /** Where the log itself says that the driver was. */
  place?: Pick<ElogRow, 'lat' | 'lon'>
}

export function rowsOf({ log, marks = [], claims = {}, from = MONDAY, place }: Story): ElogRow[] {
  const rows = toldLog(from, log).map((row) => ({
    ...row,
    ...place,
    authority: setAuthority(row.authority, claims),
  }))
  const marked = marks.map(({ status, weekDay }, index) => {
    const starttime = dayDelta(from, weekDay)
    return { ...newRow({ status, starttime, endtime: dayDelta(starttime, 1) }), rowid: 1000 + index }
  })
  return [...rows, ...marked].sort(byStart)
}

export const judged = (story: Story) => judgedRows(rowsOf(story), story)

export function judgedRows(rows: ElogRow[], story: Story) {
  const { rules, in: country = 'US', ago = 0, from = MONDAY } = story
  const now = Math.max(...rows.filter(isDutyRow).map(({ endtime }) => endtime)) - 1
  const day = dayDelta(setToMidnightTz(now), -ago)
  const track = story.track ?? toldTrack(from, now, country)
  return evaluate(day, rows, track, { ...USUAL_RULES, ...rules }, now)!
}

export const violations = (story: Story) => judged(story).violations.map(({ desc }) => desc)

/** Hours and minutes of driving, shift and cycle. */
export function left(story: Story): string {
  const { us, canadian } = judged(story).today ?? {}
  const { driveHoursRemaining = 0, shiftHoursRemaining = 0, cycleHoursRemaining = 0 } = us ?? canadian ?? {}
  return [driveHoursRemaining, shiftHoursRemaining, cycleHoursRemaining].map(msToHHMM).join(' ')
}

/** What a second run would still change in the rows of the first: nothing, or the day would be written every minute. */
export function changesAgain(story: Story): DayPlan {
  const rows = judged(story).rows.map((row, index) => ({ ...row, rowid: 5000 + index }))
  const others = rowsOf(story).filter(({ logdate }) => logdate !== rows[0].logdate)
  return planTo(rows, judgedRows([...others, ...rows].sort(byStart), story).rows)
}

/** A driver's story with what it must come to. */
export type Case = Story & { driver: string; finds?: string[]; left?: string }

export function expectCase({ driver: _, finds = [], left: hours, ...story }: Case): void {
  expect(violations(story)).toEqual(finds)
  if (hours) expect(left(story)).toBe(hours)
  expect(changesAgain(story)).toEqual(NO_CHANGE)
}
