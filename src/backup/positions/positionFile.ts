// The driver's track as text: a line for each position, its fields joined by commas. The carrier's text has other line ends.
import { dayDelta } from '../../core/time/clock.ts'
import { formatDate, instantFromText } from '../../core/time/dateTexts.ts'
import { isNumber } from '../../core/values.ts'
import type { GpslogRow } from '../../records/rows/places/gpslog.ts'

/** The days that the rolling backup holds. Its name tells the first of them. */
export const WINDOW_DAYS = 28

export const rollingFile = (person: number, now: number) =>
  `gpspts-${person}-${formatDate(dayDelta(now, -WINDOW_DAYS), 'YYYYMMDD')}.txt`
export const dayFile = (person: number, day: number) =>
  `gpspts-oneday-${person}-${formatDate(day, 'YYYYMMDD')}.txt`

const ROLLING = /^gpspts-(\d+)-(\d{4})(\d\d)(\d\d)\.txt$/

/** The first day of a rolling backup of this driver; undefined for any other file. */
export function firstDayOf(name: string, person: number): number | undefined {
  const [, owner, year, month, day] = ROLLING.exec(name) ?? []
  return owner === String(person) ? instantFromText(`${year}-${month}-${day}`) : undefined
}

export type Position = Omit<GpslogRow, 'rowid'>

const wholeText = (value: unknown) =>
  value === null || value === '' ? 'NaN' : String(Math.trunc(Number(value)))

export const lineOf = (row: Position): string =>
  [
    wholeText(row.accuracy),
    wholeText(row.assetid),
    wholeText(row.bearing),
    wholeText(row.currentduty),
    row.lat,
    row.lon,
    wholeText(row.peopleid),
    wholeText(row.speed),
    row.src,
    row.timestamp,
    row.timezone,
  ].join(',')

const textOf = (field: string) => (isNumber(field) ? field : null)
const numberOf = (field: string) => (isNumber(field) ? Number(field) : null)

/** In the order of the file. A line without a time or a place is left out. */
export function readPositions(text: string): Position[] {
  return text.split(/[\r\n]+/).flatMap((line) => {
    const fields = line.split(',').map((field) => field.trim())
    if (fields.length < 10 || !isNumber(fields[9])) return []
    const [
      accuracy,
      assetid,
      bearing,
      currentduty,
      lat,
      lon,
      peopleid,
      speed,
      src,
      timestamp,
      timezone = '',
    ] = fields
    if (!isNumber(lat) || !isNumber(lon)) return []
    return {
      timestamp,
      lat: Number(lat),
      lon: Number(lon),
      src,
      timezone: numberOf(timezone) ?? 0,
      accuracy: textOf(accuracy) ?? '0',
      speed: textOf(speed) ?? '0',
      bearing: textOf(bearing) ?? '0',
      currentduty: textOf(currentduty),
      peopleid: numberOf(peopleid),
      assetid: numberOf(assetid),
    }
  })
}
