import { MINUTE } from '../core/text/units.ts'
import { dayDelta, dayLength, setToMidnightTz } from '../core/time/clock.ts'
import { type DayRow, isDutyRow } from '../elog/rows/dayRows.ts'
import { newRow } from '../elog/rows/newRow.ts'
import { OFF_DUTY, SLEEPER } from '../records/log/elogRow.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'
import { isRest, lengthOf, timeIn, UNTOLD } from './duties.ts'
import { type Countries, countriesOf, type Place, placesOf } from './rules/countries.ts'
import { type DayMarks, marksOf } from './rules/dayMarks.ts'
import { rulesOfPastDay } from './rules/earlierChoices.ts'
import type { Rules } from './rules/rules.ts'
import { pointsBetween } from './track.ts'

/** A log day between its neighbours, with all that the rules ask about it. */
export type LogDay = {
  day: number
  nextDay: number
  yesterday: number
  now: number
  isToday: boolean
  /** All rows of the day itself. */
  rows: DayRow[]
  marks: DayMarks
  /** `own` are the duties of the day itself. `duties` has those of the two weeks before it and of the next days, too. */
  own: DayRow[]
  duties: DayRow[]
  /** The day has duties, and yesterday's log has no hole. Only then can a shift be judged. */
  isComplete: boolean
  /** Where the truck was: they tell whose rules hold. */
  places: Place[]
  countries: Countries
  rules: Rules
  track: GpsPoint[]
}

const DAYS_BACK = 14

/** The first day that the rules look at. */
export const twoWeeksBefore = (day: number) => dayDelta(day, -DAYS_BACK)

export function logDayOf(day: number, rows: DayRow[], track: GpsPoint[], rules: Rules, now: number): LogDay {
  const [yesterday, nextDay] = [dayDelta(day, -1), dayDelta(day, 1)]
  const isToday = setToMidnightTz(now) === day
  // A clock that ran ahead may have left a row in the future. The time until that row is no hole in the log.
  const logged = rows.filter((row) => isDutyRow(row) && (!isToday || row.starttime <= now))
  const duties = withoutHoles(isToday ? [...daysOffBefore(logged, day), ...logged] : logged, day, nextDay)
  const ofDay = (date: number) => duties.filter(({ logdate }) => logdate === date)
  const own = ofDay(day)
  const ownRows = rows.filter(({ logdate }) => logdate === day)
  const marks = marksOf(ownRows)
  const judgedBy = isToday ? rules : rulesOfPastDay(rules, marks)
  const places = trucksPlaces(placesOf(rows, track, judgedBy), duties)
  return {
    day,
    nextDay,
    yesterday,
    now,
    isToday,
    rows: ownRows,
    marks,
    own,
    duties,
    isComplete: own.length > 0 && tellsWholeDay(ofDay(yesterday), yesterday),
    rules: judgedBy,
    places,
    countries: countriesOf(day, nextDay, places, judgedBy),
    track,
  }
}

/**
 * The rules follow the truck, also while a co-driver drives it. While its driver is off duty, it is seen only where he has left it: his home
 * across the border counts only if nobody knows where he works.
 */
function trucksPlaces(places: Place[], duties: DayRow[]): Place[] {
  let left: DayRow | undefined
  const ofTruck = duties.flatMap((duty, index) => {
    left = duty.status < SLEEPER ? (left ?? duty) : undefined
    const until = duties[index + 1]?.starttime ?? Number.POSITIVE_INFINITY
    const seen = pointsBetween(places, duty.starttime, until - 1)
    return left ? seen.filter(isBeside(left)) : seen
  })
  return ofTruck.length > 0 ? ofTruck : places
}

/** In degrees, some half a mile. */
const BESIDE = 0.01

/** A row that names no place may have its place in the track. */
const isBeside = (row: DayRow) => (place: Place) =>
  row.lat === null ||
  [place.lat - Number(row.lat), place.lon - Number(row.lon)].every((apart) => Math.abs(apart) < BESIDE)

/** A hole of up to this length changes no shift. */
const FEW_MINUTES = 3 * MINUTE

/** Closes a hole of a few minutes in a rest. A longer one may hide work, so on the day itself a row fills it that ends the rest. */
const withoutHoles = (duties: DayRow[], day: number, nextDay: number): DayRow[] =>
  duties.flatMap((duty, index) => {
    const next = duties[index + 1] ?? duty
    const hole = { starttime: Math.max(day, duty.endtime), endtime: Math.min(nextDay, next.starttime) }
    if (lengthOf(hole) > FEW_MINUTES) return [duty, newRow({ status: UNTOLD, ...hole })]
    const missing = next.starttime - duty.endtime
    const isInRest = missing > 0 && missing <= FEW_MINUTES && isRest(duty) && isRest(next)
    return [isInRest ? { ...duty, endtime: next.starttime } : duty]
  })

/** Whether the duties tell all of the day. The office's copy may lack a minute, or tell one twice. */
const tellsWholeDay = (duties: DayRow[], day: number) =>
  dayLength(day) - timeIn(duties, day, dayDelta(day, 1)) <= FEW_MINUTES

/** After a start or a sleep of the phone, today's log lags behind for a moment. The hours left by it would be old ones. */
export const isUpToDate = ({ own, now }: LogDay) => now - (own.at(-1)?.endtime ?? 0) <= FEW_MINUTES

/** A driver's log begins with his first day at work. For the days before it he counts as off duty. */
function daysOffBefore([first]: DayRow[], today: number): DayRow[] {
  const days = Array.from({ length: DAYS_BACK }, (_, index) => dayDelta(today, index - DAYS_BACK))
  return days
    .filter((day) => first && day < first.logdate)
    .map((day) => newRow({ status: OFF_DUTY, starttime: day, endtime: dayDelta(day, 1) }))
}
