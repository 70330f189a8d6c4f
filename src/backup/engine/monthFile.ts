// A month of the engine's records as a text file. Each record is a line, with its fields joined by "|".
import { calendarOf, instantOf } from '../../core/time/clock.ts'
import { FIRST_WRONG_DAY } from '../../engine/iosix/history/historyRecord.ts'
import { missesLeapDay } from '../../engine/iosix/programVersion.ts'
import type { PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** From the first midnight of the month to that of the next one. */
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

/** A missing number is written as "NaN", a missing text as "null". */
export function lineOf(row: EngineRecord): string {
  const numbers = [row.peopleid, row.assetid, row.histtime, row.transtime, row.recordtime]
  const texts = [row.iosixstr, row.firmware, row.vin, row.uploaded, row.covered, row.pluginmfg]
  return [...numbers.map((number) => number ?? 'NaN'), ...texts].map(String).join('|')
}

const WHOLE = /^-?\d+$/
const wholeOf = (field: string | undefined) => (field && WHOLE.test(field) ? Number(field) : undefined)
const textOf = (field: string | undefined) => (field === undefined || field === 'null' ? null : field)

/** Undefined for a line without driver, time or record. Earlier builds wrote fewer fields. */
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
    // Earlier builds left this out. Their records count as sent.
    uploaded: wholeOf(fields[8]) ?? 1,
    covered: wholeOf(fields[9]) ?? 0,
    pluginmfg: wholeOf(fields[10]) ?? 1,
  }
}

/** Whether the device may have dated the record a day too early. */
export const isDatedWrong = ({ transtime, firmware }: EngineRecord) =>
  transtime > FIRST_WRONG_DAY && missesLeapDay(String(firmware))
