import { translate } from '../text/translate.ts'
import { DAY_UNIX, HOUR, MINUTE, SECOND } from '../text/units.ts'
import { type CalendarTime, calendarOf, homeZoneOf, instantOf, setToMidnightTz } from './clock.ts'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']
const WEEK_DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']

export const getWeekDay = (time: number) => WEEK_DAYS[calendarOf(time).weekDay]

/** The last two digits. */
export const padNum2 = (number: number) => `00${number}`.slice(-2)
/** The last five digits. */
export const pad = (number: number) => `00000${number}`.slice(-5)

const yyyy = ({ year }: CalendarTime) => String(year).padStart(4, '0')
const MM = ({ month }: CalendarTime) => padNum2(month)
const dd = ({ day }: CalendarTime) => padNum2(day)
const HHmm = ({ hour, minute }: CalendarTime) => `${padNum2(hour)}:${padNum2(minute)}`
const HHmmss = (at: CalendarTime) => `${HHmm(at)}:${padNum2(at.second)}`

/** "09:30 AM", "2:05 PM", and "00:05 AM" after midnight. */
function twelveHours({ hour, minute }: CalendarTime): string {
  const shown = hour > 12 ? hour - 12 : padNum2(hour)
  return `${shown}:${padNum2(minute)} ${hour < 12 ? 'AM' : 'PM'}`
}

const monthFirst = (at: CalendarTime, separator: string) => [MM(at), dd(at), yyyy(at)].join(separator)
const yearFirst = (at: CalendarTime, separator: string) => [yyyy(at), MM(at), dd(at)].join(separator)
const monthName = ({ month }: CalendarTime) => MONTHS[month - 1]

/** Stored files and the carrier's server expect these very forms: never change one. */
const FORMATS = {
  'YYYY-MM-DD': (at: CalendarTime) => yearFirst(at, '-'),
  'MM/DD/YYYY HH:mm:ss': (at: CalendarTime) => `${monthFirst(at, '/')} ${HHmmss(at)}`,
  'MM/DD/YYYY': (at: CalendarTime) => monthFirst(at, '/'),
  'YYYY-MM-DD HH:mm:ss': (at: CalendarTime) => `${yearFirst(at, '-')} ${HHmmss(at)}`,
  'MM/DD/YYYY HH:mm': (at: CalendarTime) => `${monthFirst(at, '/')} ${HHmm(at)}`,
  'HH:mm': HHmm,
  'hh:mm AM': twelveHours,
  'MM/DD': (at: CalendarTime) => `${MM(at)}/${dd(at)}`,
  'MM-DD-YYYY HH:mm': (at: CalendarTime) => `${monthFirst(at, '-')} ${HHmm(at)}`,
  'MM-DD-YYYY': (at: CalendarTime) => monthFirst(at, '-'),
  YYYYMMDD: (at: CalendarTime) => yearFirst(at, ''),
  'YYYY-MM-DD HH:mm': (at: CalendarTime) => `${yearFirst(at, '-')} ${HHmm(at)}`,
  'HH:mm:ss': HHmmss,
  'MM-DD HH:mm': (at: CalendarTime) => `${MM(at)}-${dd(at)} ${HHmm(at)}`,
  'MM/DD/YYYY HH:mm:ss ms': (at: CalendarTime) => `${monthFirst(at, '/')} ${HHmmss(at)} ${at.ms}ms`,
} satisfies Record<string, (at: CalendarTime) => string>

export type DateFormat = keyof typeof FORMATS

/** A time by the home terminal's clock. A screen takes only dates from here; for the time of day there is `timeOfDay`. */
export const formatDate = (time: number, format: DateFormat): string => FORMATS[format](calendarOf(time))

/** As a clock on the wall reads: "3:52 AM", "12:05 AM". For screens only: stored texts keep 'hh:mm AM'. */
export function timeOfDay(time: number): string {
  const { hour, minute } = calendarOf(time)
  return `${hour % 12 || 12}:${padNum2(minute)} ${hour < 12 ? 'AM' : 'PM'}`
}

/** The same, but midnight reads "Midnight": a log day begins and ends with it. */
export const timeInLog = (time: number) => timeOfDay(time).replace(/^12:00 AM$/, translate('Midnight'))

/** "Sun Dec 27, 12:05 AM". For screens only. */
export function dayAndTime(time: number): string {
  const at = calendarOf(time)
  return `${getWeekDay(time).slice(0, 3)} ${monthName(at)} ${at.day}, ${timeOfDay(time)}`
}

/** "12/27/2026, 12:05 AM". For screens only. */
export const dateAndTime = (time: number): string => `${formatDate(time, 'MM/DD/YYYY')}, ${timeOfDay(time)}`

/** When something began that still goes on: "9:30 PM", or "12/26, 9:30 PM" if that wasn't today. For screens only. */
export const beginText = (begin: number, now: number): string =>
  begin < setToMidnightTz(now) ? `${formatDate(begin, 'MM/DD')}, ${timeInLog(begin)}` : timeInLog(begin)

export const nearestQuarter = (time: number) => Math.floor(time / (15 * MINUTE) + 0.5) * 15 * MINUTE

const MONTH_FIRST = /^(?<month>\d\d?)\D(?<day>\d\d?)\D(?<year>\d{4})(?<rest>.*)/
const YEAR_FIRST = /^(?<year>\d{4})\D(?<month>\d\d?)\D(?<day>\d\d?)(?<rest>.*)/
const TIME = /^\D(?<hour>\d\d)\D(?<minute>\d\d)(:(?<second>\d\d)(\.\d+)?)? ?(?<offset>Z|[+-]\d\d:?\d\d)?/

/**
 * The instant of a date with which a text begins, as "9/5/2020" or "2020-09-29 08:30:15 -0700"; undefined if there is none. A date
 * without a time means the start of the log day. A time without an offset is the home terminal's.
 */
export function instantFromText(text: string): number | undefined {
  const date = (MONTH_FIRST.exec(text) ?? YEAR_FIRST.exec(text))?.groups
  if (!date) return undefined

  const time = TIME.exec(date.rest)?.groups
  const reading = {
    year: Number(date.year),
    month: Number(date.month),
    day: Number(date.day),
    hour: Number(time?.hour ?? 0),
    minute: Number(time?.minute ?? 0),
    second: Number(time?.second ?? 0),
  }
  const zone = time?.offset ? homeZoneOf(hoursOf(time.offset), true) : undefined
  const instant = instantOf(reading, zone)
  // The server's empty date is all zeros, and "02/30" is no day: the calendar would make other dates of them.
  const { month, day } = calendarOf(instant, zone)
  return month === reading.month && day === reading.day ? instant : undefined
}

/** -5 of "-0500" or "-05:00", 0 of "Z". */
function hoursOf(offset: string): number {
  if (offset === 'Z') return 0
  const hours = Number(offset.slice(1, 3)) + Number(offset.slice(-2)) / 60
  return offset.startsWith('-') ? -hours : hours
}

/** The start of the log day of a date in a text. */
export function logDayFromText(text: string): number | undefined {
  const time = instantFromText(text)
  return time === undefined ? undefined : setToMidnightTz(time)
}

const parts = (duration: number) => {
  const left = Math.max(0, duration)
  return {
    hours: String(Math.floor(left / HOUR)).padStart(2, '0'),
    minutes: padNum2(Math.floor(left / MINUTE) % 60),
    seconds: padNum2(Math.floor(left / SECOND) % 60),
  }
}

/** Whole hours are left out: 3725 seconds are "02:05". */
export function secondsToMMSS(duration: number): string {
  const { minutes, seconds } = parts(duration * SECOND)
  return `${minutes}:${seconds}`
}

/** "01:30:00". A whole day reads "24:00". */
export function msToHHMMSS(duration: number): string {
  const { hours, minutes, seconds } = parts(duration)
  return duration === DAY_UNIX ? '24:00' : `${hours}:${minutes}:${seconds}`
}

/** "1:30". */
export const msToHHMM = (duration: number) => msToPaddedHHMM(duration).replace(/^0/, '')

/** "01:30". */
export function msToPaddedHHMM(duration: number): string {
  const { hours, minutes } = parts(duration)
  return `${hours}:${minutes}`
}
