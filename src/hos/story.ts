import { dayDelta, instantOf, setHomeTimeZone, setToMidnightTz } from '../core/clock.ts'
import { secondsToHHMM } from '../core/dateTexts.ts'
import { byStart, isDutyRow } from '../elog/dayRows.ts'
import { newRow } from '../elog/newRow.ts'
import type { ElogRow } from '../records/elogRow.ts'
import type { GpsPoint } from '../records/gpsList.ts'
import { evaluate } from './evaluate.ts'
import type { Rules } from './rules.ts'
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
  /** Which day is judged: today, or so many days before it. */
  ago?: number
  /** What a day says of itself, by its status and its weekday from 0. */
  marks?: { status: number; weekDay: number }[]
  /** The midnight with which the log begins. */
  from?: number
  track?: GpsPoint[]
}

export function rowsOf({ log, marks = [], from = MONDAY }: Story): ElogRow[] {
  const rows = toldLog(from, log)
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
  return [driveHoursRemaining, shiftHoursRemaining, cycleHoursRemaining].map(secondsToHHMM).join(' ')
}
