import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../text/units.ts'
import { daylightSaving } from './daylightSaving.ts'

/** The time zone of the driver's home terminal. The log is kept by its clock, wherever the truck is. */
export type HomeZone = {
  /** Hours, negative west of UTC. */
  standardOffset: number
  /** Arizona keeps standard time all year. */
  noDst: boolean
}

export const homeZoneOf = (standardOffset: number, noDst = false): HomeZone => ({ standardOffset, noDst })

/** Until the driver has chosen a home terminal, the phone's own zone stands in. */
let home: HomeZone = deviceZone()
let isChosen = false

export function setHomeTimeZone(standardOffset: number, noDst: boolean): void {
  home = homeZoneOf(standardOffset, noDst)
  isChosen = true
}

export const hasHomeTimeZone = () => isChosen

function deviceZone(): HomeZone {
  const year = new Date().getFullYear()
  const january = new Date(year, 0, 1).getTimezoneOffset()
  const july = new Date(year, 6, 1).getTimezoneOffset()
  return homeZoneOf(-january / 60, january === july)
}

/** 1 while daylight saving time holds in the US. An Arizona driver's requests report it as well, although his clock never changes. */
export function isTimeDST(time: number, { standardOffset } = home): 0 | 1 {
  const { beginDST, endDST } = daylightSaving(new Date(time).getUTCFullYear(), standardOffset)
  return beginDST <= time && time < endDST ? 1 : 0
}

export const isDST = (time = Date.now()) => isTimeDST(time)

/** By how many hours the zone's clock differs from UTC at that instant: -5 or -4 in New York. */
export const offsetAt = (time: number, zone = home): number =>
  zone.standardOffset + (zone.noDst ? 0 : isTimeDST(time, zone))

/** The home terminal's present offset as the server wants it, positive west of UTC: 5 or 4 in New York. */
export const getHomeTimeZone = () => 0 - offsetAt(Date.now())

export type CalendarTime = {
  year: number
  /** 1 to 12. */
  month: number
  day: number
  hour: number
  minute: number
  second: number
  ms: number
  /** 0 is Sunday. */
  weekDay: number
}

export function calendarOf(time: number, zone = home): CalendarTime {
  const shifted = new Date(time + offsetAt(time, zone) * HOUR)
  return {
    year: shifted.getUTCFullYear(),
    month: shifted.getUTCMonth() + 1,
    day: shifted.getUTCDate(),
    hour: shifted.getUTCHours(),
    minute: shifted.getUTCMinutes(),
    second: shifted.getUTCSeconds(),
    ms: shifted.getUTCMilliseconds(),
    weekDay: shifted.getUTCDay(),
  }
}

type ClockReading = {
  year: number
  month: number
  day: number
  hour?: number
  minute?: number
  second?: number
}

/** An instant by the home terminal's clock. In autumn 1:30 comes twice: the first counts. In spring 2:30 never comes: it is 3:30. */
export function instantOf(reading: ClockReading, zone = home): number {
  const { year, month, day, hour = 0, minute = 0, second = 0 } = reading
  const asUtc = Date.UTC(year, month - 1, day, hour, minute, second)
  const daylight = asUtc - (zone.standardOffset + 1) * HOUR
  if (offsetAt(daylight, zone) === zone.standardOffset + 1) return daylight
  return asUtc - zone.standardOffset * HOUR
}

/** The start of the log day that is `days` days after the one in which `time` lies. */
export function dayDelta(time: number, days: number, zone = home): number {
  const { year, month, day } = calendarOf(time, zone)
  return instantOf({ year, month, day: day + days }, zone)
}

/** The start of the log day in which `time` lies. */
export const setToMidnightTz = (time: number, zone = home) => dayDelta(time, 0, zone)
/** The same, where a time of 0 stands for now. */
export const getMidnight = (time = 0) => setToMidnightTz(time || Date.now())
/** The start of the log day that began at `midnight` by another home terminal's clock. Noon lies in the same day at both. */
export const dayHere = (midnight: number) => setToMidnightTz(midnight + DAY_UNIX / 2)
export const todayMidnight = () => setToMidnightTz(Date.now())

/** 23, 24 or 25 hours. */
export const dayLength = (day: number, zone = home) => dayDelta(day, 1, zone) - setToMidnightTz(day, zone)

/** Each log day from the first to the last one. */
export function logDays(first: number, last: number): number[] {
  const days: number[] = []
  for (let day = first; day <= last; day = dayDelta(day, 1)) days.push(day)
  return days
}

/** Calendar days from the day of one time to the day of the other. */
export const dateDiffInDays = (from: number, to: number) =>
  Math.round((setToMidnightTz(to) - setToMidnightTz(from)) / DAY_UNIX)

/** 0 is today, 1 yesterday; -1 for a day after today. */
export const daysAgo = (time: number) => Math.max(-1, dateDiffInDays(getMidnight(time), todayMidnight()))

export const dayOfYear = (time: number) =>
  dateDiffInDays(instantOf({ year: calendarOf(time).year, month: 1, day: 1 }), time) + 1

export const wholeSeconds = (time: number) => Math.floor(time / SECOND) * SECOND

/** Rounds up to a full multiple: with 15, 7:01 becomes 7:15, and 7:15 stays. */
export const roundNextXMin = (time: number, minutes: number) => {
  const step = minutes * MINUTE
  return Math.ceil(time / step) * step
}
export const roundLastMin = (time: number) => Math.floor(time / MINUTE) * MINUTE

/** The oldest log day that the phone keeps in order. */
export const twoWeeksAgo = () => dayDelta(todayMidnight(), -14)
