import { HOUR, MINUTE } from '../../core/text/units.ts'
import { calendarOf, instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import {
  BORDER_CROSSED,
  CERTIFIED,
  DRIVING,
  type ElogRow,
  FUEL,
  INTERMEDIATE_LOG,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  SLEEPER,
  TRUCK_PRE_TRIP,
  US_VIOLATION,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import { assumed, said } from '../rows/claim.ts'
import { byStart, type DayRow } from '../rows/dayRows.ts'
import { newRow } from '../rows/newRow.ts'

// For tests: a log day as one reads it, "off 0-6, on 6-8:30, drive* 8:30-12".

const CODES = {
  off: OFF_DUTY,
  sleep: SLEEPER,
  drive: DRIVING,
  on: ON_DUTY,
  cert: CERTIFIED,
  inspection: TRUCK_PRE_TRIP,
  violation: US_VIOLATION,
  yard: YARD_MOVE,
  pc: PERSONAL_CONVEYANCE,
  fuel: FUEL,
  hourly: INTERMEDIATE_LOG,
  border: BORDER_CROSSED + 3,
}

/**
 * Recorded by the device, * entered by the driver, ^ by the carrier's office. "off@9 6-7" was said at 9, and "off?6 7-8" by nobody:
 * a phone has filled the time behind the word of 6.
 */
const ORIGINS = ['', '*', '^']

setHomeTimeZone(-6, false)
export const DAY = instantOf({ year: 2026, month: 6, day: 10 })

/** The instant of an hour, "8" or "8:30", of the test's day. */
export function at(clock: string, day = DAY): number {
  const [hours, minutes = 0] = clock.split(':').map(Number)
  return day + hours * HOUR + minutes * MINUTE
}

const ROW = /^(\w+)([*^]?)(?:([@?])([-\d:]*))? ([\d:]+)-([\d:]+)$/

export function row(text: string, more: Partial<ElogRow> = {}, day = DAY): ElogRow {
  const [, name, origin, sign, word, start, end] = ROW.exec(text)!
  const status = CODES[name as keyof typeof CODES]
  const [starttime, endtime] = [at(start, day), at(end, day)]
  const eventstatus = ORIGINS.indexOf(origin)
  const told = { ...newRow({ status, starttime, endtime, eventstatus }), rowid: starttime, ...more }
  if (!sign) return told
  return (sign === '?' ? assumed : said)(told, word ? at(word, day) : 0)
}

export const rowsOf = (text: string, day = DAY): ElogRow[] =>
  text === '' ? [] : text.split(', ').map((part, index) => row(part, { rowid: index + 1 }, day))

export const textOf = (rows: DayRow[], day = DAY): string =>
  rows
    .toSorted((a, b) => byStart(a, b) || a.status - b.status)
    .map((row) => `${nameOf(row)} ${clockOf(row.starttime, day)}-${clockOf(row.endtime, day)}`)
    .join(', ')

function nameOf({ status, eventstatus }: DayRow): string {
  const [name] = Object.entries(CODES).find(([, code]) => code === status)!
  return name + ORIGINS[eventstatus]
}

function clockOf(time: number, day: number): string {
  const hours = Math.floor((time - day) / HOUR)
  const { minute } = calendarOf(time)
  return minute ? `${hours}:${String(minute).padStart(2, '0')}` : String(hours)
}
