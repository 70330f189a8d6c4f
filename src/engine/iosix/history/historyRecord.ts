// Reads the records that the device has stored:
// `Record: Periodic,1250,88,120345.2,5120.55,37.08,-94.51,87,90,9,310,0.9,1781092805,417`
// `Record: Engineon,1FUJGLDR5CLBP8834,120345.2,418,1781092865,418`
import { DAY_UNIX, MINUTE, SECOND } from '../../../core/text/units.ts'
import { timeSince } from '../../../core/time/timeSince.ts'
import { ENGINE_OFF, ENGINE_ON, POWER_ON } from '../../../records/rows/engine/enginetrans.ts'
import { decimal, whole } from '../../fields.ts'
import { isKnownVersion, missesLeapDay, swapsSpeedAndRpm } from '../programVersion.ts'

export const IOSIX_ROW = 10
export const NO_TIME = -1

export type HistoryRecord = {
  kind: string
  fields: string[]
  number: number
  /** The record has all fields of its kind. If not, a piece may have got lost on its way. */
  isWhole: boolean
}

const PERIODIC = /^Periodic(,-?[\d.]*){11},\d+,\d+$/
const TRANSITION = /^(Engineon|Engineoff|Poweron),(-?[A-Za-z0-9]{17})?,[^,:]*,\d*,\d+(,[^,:]*)*,\d+$/

export function parseRecord(text: string): HistoryRecord | 'not found' | 'unreadable' {
  if (/^Record:.Notfound/.test(text)) return 'not found'
  const body = text.slice(8)
  const [kind, ...fields] = body.split(',')
  const last = fields.at(-1)?.trim() ?? ''
  if (!text.startsWith('Record:') || !/^\d+$/.test(last)) return 'unreadable'
  return { kind, fields, number: Number(last), isWhole: PERIODIC.test(body) || TRANSITION.test(body) }
}

/** The same moment by two clocks: in real ms, and in the seconds that the device counts. 0 while unknown. */
export type TimeReference = { realTimeStamp: number; seqTimeStamp: number }

/** Without satellites, the device doesn't know the date, and counts the seconds since it got power. */
export const isRelative = (seconds: number) => seconds <= 1_500_000_000

export function recordTime(seconds: number, { realTimeStamp, seqTimeStamp }: TimeReference): number {
  if (!isRelative(seconds)) return seconds * SECOND
  return realTimeStamp && seqTimeStamp ? realTimeStamp - (seqTimeStamp - seconds) * SECOND : NO_TIME
}

export type Circumstances = {
  now: number
  reference: TimeReference
  version: string
  lastPosition: { lat: number; lon: number }
  /** How far ahead of `now` a record may be, in ms. */
  mostAhead: number
}

export type Periodic = { seconds: number; at: number; fields: string[] }

/** 1 March 2020. */
export const FIRST_WRONG_DAY = 1_583_020_800_000

/** A periodic record as it is stored, with the firmware's known faults corrected. */
export function periodicOf(received: string[], circumstances: Circumstances): Periodic | 'bad' | 'ahead' {
  const { now, reference, version, lastPosition, mostAhead } = circumstances
  const seconds = whole(received[11])
  if (received.length < 13 || !(seconds >= 0) || !isKnownVersion(version)) return 'bad'

  const fields = [...received]
  let at = recordTime(seconds, reference)
  // A device without satellites tells 0, 0. For a record of this minute, the app's last position is known to be right.
  if (timeSince(at, now) < MINUTE && isZero(fields[4]) && isZero(fields[5]))
    fields.splice(4, 2, String(lastPosition.lat), String(lastPosition.lon))
  if (swapsSpeedAndRpm(version)) fields.splice(0, 2, received[1], received[0])
  if (missesLeapDay(version) && (isRelative(seconds) || at > FIRST_WRONG_DAY)) {
    // A time that was reckoned by the phone's clock is right. The 1 marks it as right, or upkeep/leapDay.ts would move it by a day.
    if (!isRelative(seconds)) at += DAY_UNIX
    fields.splice(13, 0, '1')
  }
  if (isImpossible(fields)) return 'bad'
  return at - now > mostAhead ? 'ahead' : { seconds, at, fields }
}

const isZero = (field: string) => field !== '' && !decimal(field)

/** The first fields of a periodic record, and what an engine and a place on earth can have. */
const RANGES = [
  { field: 'rpm', least: 0, most: 10_000 },
  { field: 'km/h', least: 0, most: 180 },
  { field: 'km', least: 0, most: Infinity },
  { field: 'hours', least: 0, most: Infinity },
  { field: 'latitude', least: -90, most: 90 },
  { field: 'longitude', least: -180, most: 180 },
]

/** A field that isn't a number doesn't make the record impossible. */
function isImpossible(fields: string[]): boolean {
  const values = fields.slice(0, RANGES.length).map(decimal)
  const [rpm, kmh] = values
  const isOutside = RANGES.some(({ least, most }, place) => values[place] < least || values[place] > most)
  return isOutside || kmh > rpm
}

export function transitionOf(kind: string) {
  if (kind.includes('Poweron')) return POWER_ON
  if (kind.includes('Engineon')) return ENGINE_ON
  return kind.includes('Engine') ? ENGINE_OFF : undefined
}
