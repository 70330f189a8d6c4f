import { convertToEventTime } from '../../core/eldValues.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { convertToEventDate, type Field, sequenceId } from '../lines/fields.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { daysOf, type EldFileData } from '../load/load.ts'
import { type DrivenEntry, trucksOfDay } from './trucksOfDay.ts'
import { type Cmv, cmvNumber, shippingDocument, trailerNumbers } from './vehicles.ts'

const POWER_UP = 1
const SHUT_DOWN = 3

/** A power-up and a shut-down for each day and each truck that the driver drove. */
export const enginePowerOf = (data: EldFileData, cmvs: Cmv[]): Field[][] =>
  daysOf(data)
    .flatMap((day) => trucksOfDay(data, day).flatMap((own) => powerOf(data, cmvs, day, own)))
    .map((fields, place) => [sequenceId(place + 1), ...fields])

type TruckOfDay = ReturnType<typeof trucksOfDay>[number]

function powerOf(data: EldFileData, cmvs: Cmv[], day: number, { entries, end }: TruckOfDay): Field[][] {
  const up = entries.find((entry) => isDriving(entry) && entry.odometer > 0)
  if (!up) return []
  const down = shutDownOf(entries, end)
  const number = cmvNumber(cmvs, up.assetid)
  const vehicle = [number, cmvs[number - 1].vin, trailerNumbers(data), documentOf(data, day)]
  // The log doesn't tell when the engine started: a minute before the first drive counts. Both times must lie within the day.
  const upTime = Math.max(day, up.startTime - MINUTE)
  const downTime = Math.min(down.startTime, dayDelta(day, 1) - SECOND)
  return [
    [POWER_UP, ...read(up, upTime), ...vehicle],
    [SHUT_DOWN, ...read(down, downTime), ...vehicle],
  ]
}

const isDriving = ({ dutyStatus }: DrivenEntry) => dutyStatus === DRIVING

const read = ({ odometer, engineHours, lat, lon }: DrivenEntry, time: number): Field[] => [
  convertToEventDate(time),
  convertToEventTime(time),
  Math.round(odometer),
  engineHours.toFixed(2),
  lat.toFixed(2),
  lon.toFixed(2),
]

/** The first rest or work after the last drive, or else the end of the day. */
function shutDownOf(entries: DrivenEntry[], end: DrivenEntry | undefined): DrivenEntry {
  const last = entries.findLastIndex(isDriving)
  const after = entries
    .slice(last + 1)
    .find(({ dutyStatus, odometer }) => [OFF_DUTY, SLEEPER, ON_DUTY].includes(dutyStatus) && odometer > 0)
  return after ?? end ?? entries[entries.length - 1]
}

function documentOf({ summaries }: EldFileData, day: number): string {
  const summary = summaries.find(({ RouteDay }) => RouteDay === day)
  const document = withoutCommas(shippingDocument(summary?.RouteTrackingID))
  return document && document !== 'NULL' ? document : 'MISSING'
}
