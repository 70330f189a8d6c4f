// The line that the device sends every second:
// `Data: 1,1FUJGLDR5CLBP8834,1250,88,120345.2,0,5120.55,0,0,06/10/26,12:00:05,37.08,-94.51,87,90,9,310,0.9,417,308`
import { decimal, utcTime, whole } from '../../fields.ts'
import { bodyOf } from '../lineKinds.ts'

export type LiveLine = Exclude<ReturnType<typeof parseLiveLine>, 'malformed'>

const FIELDS = 20

/** A value that is missing or can't be true is undefined. */
export function parseLiveLine(text: string) {
  const body = bodyOf(text)
  const fields = body.split(',')
  if (fields.length < FIELDS || body.includes('Data:')) return 'malformed'

  const [ignition, vin, , , , , , , , date, time, lat, lon, speed, course, satellites, altitude, dilution] =
    fields
  const odometerKm = within(decimal(fields[4]), Infinity)
  // If the engine tells no odometer, its rpm and speed aren't believed, either.
  const rpm = odometerKm !== undefined && odometerKm >= 0.005 ? within(whole(fields[2]), 9999) : undefined
  return {
    /** 1 on, 0 off. Undefined in a line that only shows that the device is there. */
    ignition: ignition === '' ? undefined : Number(ignition),
    vin,
    rpm,
    kmh: rpm === undefined ? undefined : within(whole(fields[3]), 180),
    odometerKm,
    engineHours: within(decimal(fields[6]), Infinity),
    /** What the device knows from satellites, as text. Without satellites, the fields are empty. */
    gps: { lat, lon, speed, course, satellites, altitude, dilution },
    /** The satellites' time. Undefined if the device sends none, NaN if it can't be read. */
    gpsAt: date && time ? timeOf(date, time) : undefined,
    firmware: fields.at(-1)!,
  }
}

const within = (value: number, most: number) => (value >= 0 && value <= most ? value : undefined)

function timeOf(date: string, time: string): number {
  const parts = /^(\d\d?)\/(\d\d?)\/(\d\d) (\d\d?):(\d\d?):(\d\d?)$/.exec(`${date} ${time}`)
  if (!parts) return Number.NaN
  const [month, day, year, ...clock] = parts.slice(1).map(Number)
  return utcTime([year + (year < 50 ? 2000 : 1900), month, day, ...clock])
}
