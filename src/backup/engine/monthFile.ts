// A month of the engine's records as a text file: a line a record, its fields joined by "|".
import { calendarOf, instantOf } from '../../core/time/clock.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** From its first midnight up to the next month's. */
export type Month = { start: number; end: number }

export function monthBefore(time: number, monthsBack: number): Month {
  const { year, month } = calendarOf(time)
  const startOf = (back: number) => instantOf({ year, month: month - back, day: 1 })
  return { start: startOf(monthsBack), end: startOf(monthsBack - 1) }
}

export function engineFileName(time: number): string {
  const { year, month } = calendarOf(time)
  return `Engine-${month}-${year}.csv`
}

export type EngineRecord = Omit<PeriodicRow, 'rowid'>

/** An empty field is "NaN" where a number belongs, else "null". */
export function lineOf(row: EngineRecord): string {
  const numbers = [row.peopleid, row.assetid, row.histtime, row.transtime, row.recordtime]
  const texts = [row.iosixstr, row.firmware, row.vin, row.uploaded, row.covered, row.pluginmfg]
  return [...numbers.map((number) => number ?? 'NaN'), ...texts].map(String).join('|')
}

const WHOLE = /^-?\d+$/
const wholeOf = (field: string | undefined) => (field && WHOLE.test(field) ? Number(field) : undefined)
const textOf = (field: string | undefined) => (field === undefined || field === 'null' ? null : field)

/** Undefined for a line that doesn't tell whose record it is, and of when. Earlier builds wrote fewer fields. */
export function readLine(line: string): EngineRecord | undefined {
  const fields = line.split('|')
  const [peopleid, assetid, histtime, transtime, recordtime] = fields.slice(0, 5).map(wholeOf)
  const iosixstr = textOf(fields[5])
  if (peopleid === undefined || transtime === undefined || iosixstr === null) return undefined
  return {
    peopleid,
    assetid: assetid ?? 0,
    histtime: histtime ?? transtime,
    transtime,
    recordtime: recordtime ?? transtime,
    iosixstr,
    firmware: textOf(fields[6]),
    vin: textOf(fields[7]),
    // Earlier builds told each as sent.
    uploaded: wholeOf(fields[8]) ?? 1,
    covered: wholeOf(fields[9]) ?? 0,
    pluginmfg: wholeOf(fields[10]) ?? 1,
  }
}

/** From 1 March 2020 on, some versions of a device's program dated their records a day behind. */
export function isDatedWrong({ transtime, firmware }: EngineRecord): boolean {
  const version = Number.parseInt(String(firmware), 10)
  return (
    transtime > Date.UTC(2020, 2, 1) && version >= 110 && version <= 307 && !String(firmware).includes('B')
  )
}
