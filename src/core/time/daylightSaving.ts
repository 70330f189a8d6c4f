import { DAY_UNIX, HOUR } from '../text/units.ts'

const MARCH = 2
const NOVEMBER = 10
/** The week day on which the epoch begins. */
const THURSDAY = 4

/** When daylight saving begins and ends in a year, by the US rule, for a home zone with this standard offset (hours, negative west). */
export const daylightSaving = (year: number, standardOffset: number) => ({
  // At two in the morning: of standard time in spring, of daylight time in autumn.
  beginDST: sunday(year, MARCH, 2) + (2 - standardOffset) * HOUR,
  endDST: sunday(year, NOVEMBER, 1) + (2 - (standardOffset + 1)) * HOUR,
})

/** Midnight UTC of the nth Sunday of a month. */
function sunday(year: number, month: number, nth: number): number {
  const first = Date.UTC(year, month, 1)
  const weekDay = (first / DAY_UNIX + THURSDAY) % 7
  return first + (((7 - weekDay) % 7) + 7 * (nth - 1)) * DAY_UNIX
}
