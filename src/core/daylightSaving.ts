import { DAY_UNIX, HOUR } from './units.ts'

/** One year's changes between standard and daylight-saving time, in ms since the epoch. */
export type DSTChange = {
  year: number
  /** Daylight saving begins, and ends. */
  beginDST: number
  endDST: number
  /** The autumn change day: 25 hours. */
  startDayFromDST: number
  endDayFromDST: number
  /** The spring change day: 23 hours. */
  beginDayDST: number
  endDayDST: number
}

const FIRST_YEAR = 2017
const LAST_YEAR = 2029
const MARCH = 2
const NOVEMBER = 10

/** The US rule for a home zone with this standard offset (hours, negative west). Later years keep standard time. */
export function dstChanges(standardOffset: number): DSTChange[] {
  const years = Array.from({ length: LAST_YEAR - FIRST_YEAR + 1 }, (_, index) => FIRST_YEAR + index)
  return years.map((year) => {
    const spring = sunday(year, MARCH, 2) - standardOffset * HOUR
    const autumn = sunday(year, NOVEMBER, 1) - (standardOffset + 1) * HOUR
    return {
      year,
      beginDST: spring + 2 * HOUR,
      endDST: autumn + 2 * HOUR,
      startDayFromDST: autumn,
      endDayFromDST: autumn + DAY_UNIX + HOUR,
      beginDayDST: spring,
      endDayDST: spring + DAY_UNIX - HOUR,
    }
  })
}

/** Midnight UTC of the nth Sunday of a month. */
function sunday(year: number, month: number, nth: number): number {
  const first = Date.UTC(year, month, 1)
  const weekDay = new Date(first).getUTCDay()
  return first + (((7 - weekDay) % 7) + 7 * (nth - 1)) * DAY_UNIX
}
