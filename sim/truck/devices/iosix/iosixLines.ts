// The lines of an IOSiX device, without their CR LF.

import { calendarOf } from '../serial/protocol.ts'
import type { History, HistoryRecord, Sample } from './history.ts'

const KINDS = {
  periodic: 'Periodic',
  'engine on': 'Engineon',
  'engine off': 'Engineoff',
  'power on': 'Poweron',
}

/**
 * The order counts: `recordLine` takes these three apart by position, and `liveLine` spreads them
 * as they stand.
 */
const engine = ({ rpm, speedKmh, odometerKm }: Sample) => [
  Math.round(rpm),
  Math.round(speedKmh),
  odometerKm.toFixed(3),
]

/** Latitude, longitude, speed, course, satellites, altitude, dilution of precision. */
const position = ({ fix, speedKmh }: Sample) =>
  fix
    ? [
        fix.lat.toFixed(6),
        fix.lon.toFixed(6),
        Math.round(speedKmh),
        Math.floor(fix.headingDegrees),
        9,
        312,
        0.9,
      ]
    : ['', '', '', '', 0, '', '']

/**
 * Depends on the fix, not on `at`: without satellites both fields are empty but keep their places.
 * The year loses its first two digits, so 2025 becomes `25`.
 */
function dateAndTime({ fix, at }: Sample): string[] {
  const { year, month, day, hour, minute, second } = calendarOf(at)
  return fix ? [`${month}/${day}/${year.slice(2)}`, `${hour}:${minute}:${second}`] : ['', '']
}

/**
 * An array in a template is joined with commas, so empty fields still count and a line without a
 * fix has as many fields as one with it. `sequence` is the number that the next stored record will
 * get.
 */
export function liveLine(sample: Sample, sequence: number, firmware: string): string {
  const [tripKm, tripHours, volts] = ['0.000', '0.00', sample.ignition ? 14.1 : 12.6]
  const counters = [tripKm, sample.engineHours.toFixed(2), tripHours, volts]
  const truck = [Number(sample.ignition), sample.vin, ...engine(sample), ...counters]
  return `Data: ${[...truck, ...dateAndTime(sample), ...position(sample), sequence, firmware]}`
}

export function bufferLine({ held, nextSequence }: History): string {
  // With nothing held, both ends fall back to the next number: a new memory says `100,100`, and
  // says the same once it holds only record 100. After the numbers have begun again, the first can
  // be the greater one, as in `65530,3`.
  return `Buffer: ${held.at(0)?.sequence ?? nextSequence()},${held.at(-1)?.sequence ?? nextSequence()}`
}

/** Firmware 110 to 307 has missed a 29th of February: its periodic records are dated a day too early. */
const lag = ({ kind }: HistoryRecord, firmware: string) =>
  kind === 'periodic' && Number(firmware) >= 110 && Number(firmware) <= 307 ? 86_400 : 0

export function recordLine(record: HistoryRecord | undefined, firmware: string): string {
  if (!record) return 'Record: Notfound'
  const { kind, sequence } = record
  // With a fix this is the time of day in whole seconds since 1970, otherwise the uptime. A
  // periodic record at 1,700,000,000,500 ms on firmware 118 gives 1,700,000,000 - 86,400 =
  // 1,699,913,600.
  const seconds = record.fix ? Math.floor(record.at / 1000) - lag(record, firmware) : record.uptimeSeconds
  const [rpm, speed, odometer] = engine(record)
  // These records carry the VIN and no position; periodic ones are the other way round. The
  // sequence stands on both sides of the time.
  if (kind !== 'periodic')
    return `Record: ${[KINDS[kind], record.vin, odometer, sequence, seconds, sequence]}`

  // Before firmware 108 the speed comes first: 1300 rpm at 88 km/h is `88,1300` on 107 and
  // `1300,88` on 108.
  const speeds = Number(firmware) < 108 ? [speed, rpm] : [rpm, speed]
  const fields = [...speeds, odometer, record.engineHours.toFixed(2), ...position(record), seconds, sequence]
  return `Record: ${[KINDS[kind], ...fields]}`
}

/** The lines of each stream, by feature number. Number 2 is the device's Wi-Fi, which has none. */
export const STREAMS: Partial<Record<number, (sample: Sample) => string>> = {
  // Both values follow from the sample alone: 1000 km gives `360.0`, and 1260 rpm gives `30.0`.
  0: ({ odometerKm, rpm }) => `Fuel: 64.0,${(odometerKm * 0.36).toFixed(1)},${(rpm / 42).toFixed(1)}`,
  1: () => 'Diagnostic: 0,0,0',
  3: ({ speedKmh }) => `Driver: ${Math.round(speedKmh)},${speedKmh > 0 ? '34,0' : '0,1'},1`,
  4: ({ ignition }) => `Engine: ${ignition ? '276,88,102' : '0,21,21'}`,
  // Rounding up keeps 0 for a standing truck: 0.5 km/h already gives 1, and 88 km/h gives 9.
  5: ({ speedKmh }) => `Transmission: ${Math.ceil(speedKmh / 10)},79`,
  6: ({ ignition }) => `Emissions: 71.2,18,${ignition ? 310 : 21}`,
}
