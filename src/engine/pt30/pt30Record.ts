// A PT30's record is a kind and tags of one letter: `$REV&E=PER&O=120345.2&V=88&R=1250&D=20260610&T=120005&N=417&l=0`
import { SECOND } from '../../core/text/units.ts'
import { decimal, utcTime, whole } from '../fields.ts'

export type PT30Record = ReturnType<typeof parsePT30>

const POSITION_VALUES = 7

/** A value that the record doesn't tell is undefined, never 0. */
export function parsePT30(text: string) {
  const tags = new Map<string, string>()
  for (const field of text.split('&').slice(1)) if (/^.=./.test(field)) tags.set(field[0], field.slice(2))

  const place = tags.get('G')?.split(',') ?? []
  // A part that got lost on the air took a comma with it: then the speed would stand for the longitude.
  const isCut = Boolean(place[2]) && place.length < POSITION_VALUES
  const [, satellites = '', lat = '', lon = '', speed = '', heading = '', dilution = ''] = isCut ? [] : place
  const [date, time] = [tags.get('D') ?? '', tags.get('T') ?? '']
  const record = {
    /** False for a record that only describes the device. */
    isEngineRecord: text.startsWith('$REV'),
    isLive: whole(tags.get('l')) !== 0,
    event: tags.get('E'),
    // 0 would mean that there is no odometer, so that of a new truck begins with 1.
    odometerKm: known(Math.max(1, Math.round(decimal(tags.get('O'))))),
    kmh: known(whole(tags.get('V'))),
    rpm: known(whole(tags.get('R'))),
    engineHours: known(decimal(tags.get('H'))),
    vin: tags.get('v'),
    gps: { satellites, lat, lon, speed, heading, dilution },
    /** YYYYMMDD and HHMMSS as sent, and their instant. */
    date,
    time,
    at: known(timeOf(date, time)),
    number: known(whole(tags.get('N'))),
    device: {
      pt30Status: known(whole(tags.get('S'))),
      productName: tags.get('P'),
      pt30MainVersion: tags.get('M')?.replaceAll(',', ' '),
      pt30BLEVersion: tags.get('B'),
      pt30SerialNum: tags.get('L'),
    },
  }
  const { event, odometerKm, kmh, rpm, at } = record
  /** If not, a part of it may have got lost on the air. */
  const isWhole = !isCut && ![event, odometerKm, kmh, rpm, at].includes(undefined)
  return { ...record, isWhole }
}

const known = (value: number) => (value >= 0 ? value : undefined)

function timeOf(date: string, time: string): number {
  const parts = /^(\d{4})(\d\d)(\d\d) (\d\d)(\d\d)(\d\d)$/.exec(`${date} ${time}`)
  return parts ? utcTime(parts.slice(1).map(Number)) : Number.NaN
}

// The texts below are stored and sent in the form of an IOSiX device's.

const engineFields = ({ rpm = -1, kmh = 0, odometerKm = 0, engineHours = 0 }: PT30Record) => [
  rpm,
  kmh,
  odometerKm,
  engineHours,
]

const gpsFields = ({ gps }: PT30Record) => [
  gps.lat,
  gps.lon,
  gps.speed,
  gps.heading || 0,
  gps.satellites,
  '',
  gps.dilution,
]

export function periodicText(record: PT30Record): string {
  const { isLive, gps, at = 0, number = -1 } = record
  const where = isLive ? [...gpsFields(record), at / SECOND] : [gps.lat, gps.lon, ...Array(6).fill('')]
  return [...engineFields(record), ...where, number].join(',')
}

export function liveText(
  record: PT30Record,
  engine: { ignitionOn?: boolean; vin: string; version: string },
): string {
  const date = record.date.replace(/^(\d{4})(\d\d)(\d\d)$/, '$2/$3/$1')
  const time = record.time.replace(/^(\d\d)(\d\d)(\d\d)$/, '$1:$2:$3')
  const head = [engine.ignitionOn ? 1 : 0, engine.vin, ...engineFields(record), '', '', '']
  return [...head, date, time, ...gpsFields(record), record.number ?? -1, engine.version].join(',')
}
