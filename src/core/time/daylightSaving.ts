import { DAY_UNIX, HOUR } from '../text/units.ts'

/** When a year's daylight saving begins and ends, in ms since the epoch. */
export type DSTChange = { beginDST: number; endDST: number }

const FIRST_YEAR = 2017
const LAST_YEAR = 2029
const MARCH = 2
const NOVEMBER = 10
/** The week day on which the epoch begins. */
const THURSDAY = 4

/** The US rule for a home zone with this standard offset (hours, negative west). Later years keep standard time. */
export function dstChanges(standardOffset: number): DSTChange[] {
  const years = Array.from({ length: LAST_YEAR - FIRST_YEAR + 1 }, (_, index) => FIRST_YEAR + index)
  // At two in the morning: of standard time in spring, of daylight time in autumn.
  return years.map((year) => ({
    beginDST: sunday(year, MARCH, 2) + (2 - standardOffset) * HOUR,
    endDST: sunday(year, NOVEMBER, 1) + (2 - (standardOffset + 1)) * HOUR,
  }))
}

/** Midnight UTC of the nth Sunday of a month. */
function sunday(year: number, month: number, nth: number): number {
  const first = Date.UTC(year, month, 1)
  const weekDay = (first / DAY_UNIX + THURSDAY) % 7
  return first + (((7 - weekDay) % 7) + 7 * (nth - 1)) * DAY_UNIX
}
