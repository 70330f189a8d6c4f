// What the carrier's drivers did before the simulated world began.

import { HOUR } from '../../src/core/text/units.ts'
import { calendarOf, dayDelta, instantOf, setToMidnightTz } from '../../src/core/time/clock.ts'
import {
  BY_DRIVER,
  CERTIFIED,
  DRIVING,
  type Duty,
  OFF_DUTY,
  ON_DUTY,
  RECORDED,
} from '../../src/records/log/elogRow.ts'
import type { Driver, RouteName } from './company.ts'
import { authorityAt, type LogRow, logRow } from './logRow.ts'
import { PLACES, type PlaceName, type Stay } from './places.ts'

/** A duty from this time of the day on, until the next leg. */
type Leg = [hour: number, minute: number, duty: Duty, where: PlaceName, note?: string]

/**
 * Times are by the clock of the driver's zone and must ascend, since each leg ends where the next
 * begins. The place of a driving leg is where the drive starts. `teamNight` has no closing
 * off-duty leg: its last one runs from 23:50 to midnight, where the next day's off-duty row takes
 * over.
 */
const ROUTES = {
  regional: [
    [5, 30, ON_DUTY, 'yard', 'Pre-trip inspection'],
    [6, 0, DRIVING, 'yard'],
    [7, 20, ON_DUTY, 'grocer', 'Unloading'],
    [8, 30, DRIVING, 'grocer'],
    [10, 20, ON_DUTY, 'lumber', 'Delivery'],
    [11, 0, OFF_DUTY, 'lumber', '30 Minute Break'],
    [11, 40, DRIVING, 'lumber'],
    [14, 50, ON_DUTY, 'yard', 'Post-trip inspection'],
    [15, 20, OFF_DUTY, 'yard'],
  ],
  teamDay: [
    [5, 45, ON_DUTY, 'yard', 'Pre-trip inspection'],
    [6, 15, DRIVING, 'yard'],
    [9, 45, ON_DUTY, 'paper', 'Loading'],
    [10, 50, DRIVING, 'paper'],
    [12, 30, ON_DUTY, 'steel', 'Unloading'],
    [13, 15, DRIVING, 'steel'],
    [15, 5, ON_DUTY, 'yard', 'Post-trip inspection'],
    [15, 30, OFF_DUTY, 'yard'],
  ],
  teamNight: [
    [15, 30, ON_DUTY, 'yard', 'Pre-trip inspection'],
    [15, 50, DRIVING, 'yard'],
    [17, 40, ON_DUTY, 'steel', 'Loading'],
    [18, 25, DRIVING, 'steel'],
    [20, 5, ON_DUTY, 'paper', 'Unloading'],
    [20, 25, DRIVING, 'paper'],
    [23, 50, ON_DUTY, 'yard', 'Post-trip inspection'],
  ],
  ontario: [
    [6, 0, ON_DUTY, 'windsor', 'Pre-trip inspection'],
    [6, 30, DRIVING, 'windsor'],
    [8, 30, ON_DUTY, 'dairy', 'Loading'],
    [9, 15, DRIVING, 'dairy'],
    [11, 30, ON_DUTY, 'produce', 'Unloading'],
    [12, 15, OFF_DUTY, 'produce'],
    [13, 0, DRIVING, 'produce'],
    [17, 0, ON_DUTY, 'windsor', 'Post-trip inspection'],
    [17, 30, OFF_DUTY, 'windsor'],
  ],
} satisfies Record<RouteName, Leg[]>

/** Where a driver stops on this route, between two drives. */
export function staysOn(route: RouteName): Stay[] {
  const legs: Leg[] = ROUTES[route]
  return legs.flatMap(([hour, minute, duty, place], index) => {
    // Only the first leg after a drive is an arrival. On `regional` the lumber stop runs from
    // 10:20 to 11:40, because the break at 11:00 follows an on-duty leg. The final yard is
    // dropped, as no drive follows it.
    const isArrival = duty !== DRIVING && legs[index - 1]?.[2] === DRIVING
    const leaves = legs.slice(index).find((leg) => leg[2] === DRIVING)
    return isArrival && leaves
      ? [{ place, arrives: clock(hour, minute), leaves: clock(leaves[0], leaves[1]) }]
      : []
  })
}

const clock = (hour: number, minute: number) =>
  [hour, minute].map((part) => String(part).padStart(2, '0')).join(':')

const DAYS = 15
/** The driver hasn't signed the last ones yet. */
const UNCERTIFIED_DAYS = 2
/** In miles, and chosen so that the last day ends a little below what the simulated truck shows. */
const FIRST_ODOMETER = 252_400
const MPH = 57
const WEEKEND = [0, 6]

/**
 * Builds the log from the oldest day to yesterday, so that the odometer can be carried forward.
 * Today gets no rows: the last row ends at today's midnight.
 */
export function firstLog(driver: Driver, now: number): LogRow[] {
  const today = setToMidnightTz(now, driver.zone)
  const rows: LogRow[] = []
  for (let daysBack = DAYS; daysBack > 0; daysBack--) {
    const day = dayDelta(today, -daysBack, driver.zone)
    // This has to come before the certification is pushed. That row has an odometer of 0, so
    // reading it as the last row would restart the count at `FIRST_ODOMETER`.
    const duties = dayRows(driver, day, nextOdometer(rows.at(-1)))
    if (daysBack > UNCERTIFIED_DAYS) rows.push(certification(driver, day))
    rows.push(...duties)
  }
  return rows
}

/**
 * A mark without duration at the day's midnight, placed ahead of that day's duties.
 */
const certification = (driver: Driver, day: number) =>
  logRow({ DUTYSTATUS: CERTIFIED, STARTTIME: day, ENDTIME: day, ASSETID: driver.truck }, driver.zone)

function dayRows(driver: Driver, day: number, odometer: number): LogRow[] {
  const date = calendarOf(day, driver.zone)
  // Each day opens off duty at home from midnight. On a weekend this is the only leg and fills the
  // day; on `regional` it lasts until 5:30.
  const legs: Leg[] = [[0, 0, OFF_DUTY, driver.home]]
  if (!WEEKEND.includes(date.weekDay)) legs.push(...ROUTES[driver.drives])
  const begins = legs.map(([hour, minute]) => instantOf({ ...date, hour, minute, second: 0 }, driver.zone))
  // The last leg has no successor, so it ends at the next midnight in the driver's zone. Thus the
  // rows of a day leave no gap.
  const ends = [...begins.slice(1), dayDelta(day, 1, driver.zone)]

  const rows: LogRow[] = []
  for (const [index, leg] of legs.entries()) {
    const times = { STARTTIME: begins[index], ENDTIME: ends[index] }
    // The first row takes the reading handed over from the day before, because `rows` is still
    // empty here.
    rows.push(legRow(driver, leg, times, index === 0 ? odometer : nextOdometer(rows.at(-1))))
  }
  return rows
}

/**
 * Driving rows count as recorded, all others as entered by the driver. A leg without a note gets
 * an empty `REASON`, which replaces the default 0 of `logRow`.
 */
function legRow(driver: Driver, leg: Leg, times: { STARTTIME: number; ENDTIME: number }, ODOMETER: number) {
  const [, , duty, where, note] = leg
  const { JobLat, JobLon, JobCity, JobState } = PLACES[where]
  const row = {
    ...times,
    DUTYSTATUS: duty,
    LAT: String(JobLat),
    LON: String(JobLon),
    CITY: JobCity,
    STATE: JobState,
    REASON: note ?? '',
    ODOMETER,
    ASSETID: driver.truck,
    EVENT_STATUS: duty === DRIVING ? RECORDED : BY_DRIVER,
    AUTHORITY: authorityAt(`${JobCity}, ${JobState} -- 1 Miles N`),
  }
  return logRow(row, driver.zone)
}

/**
 * A row holds the reading at its start, so the next one adds the miles driven during it. Driving
 * from 6:00 to 7:20 at 57 mph adds 76: 252,400 becomes 252,476. Without a row, or with a reading
 * of 0, the count starts afresh.
 */
function nextOdometer(row: LogRow | undefined): number {
  if (!row?.ODOMETER) return FIRST_ODOMETER
  const hours = row.DUTYSTATUS === DRIVING ? (row.ENDTIME - row.STARTTIME) / HOUR : 0
  return row.ODOMETER + Math.round(hours * MPH)
}
