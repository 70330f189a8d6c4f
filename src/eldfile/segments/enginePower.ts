import { convertToEventTime } from '../../core/eldValues.ts'
import { MINUTE } from '../../core/text/units.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { convertToEventDate, type Field, sequenceId } from '../lines/fields.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { DUTIES_AND_MOVES, entriesOf } from '../load/dutyEntries.ts'
import { daysOf, type EldFileData } from '../load/load.ts'
import { drivesOf, enteredOdometers } from './levelledDay.ts'
import { type MeteredEntry, withReadings } from './readings.ts'
import { type Cmv, cmvNumber, shippingDocument, trailerNumbers } from './vehicles.ts'

const POWER_UP = 1
const SHUT_DOWN = 3

/** Both of each truck that the driver drove on a day. */
export const enginePowerOf = (data: EldFileData, cmvs: Cmv[]): Field[][] =>
  daysOf(data)
    .flatMap((day) => {
      const entries = entriesOf(data.entries, DUTIES_AND_MOVES, day)
      return drivesOf(entries, data.manifest[day]).flatMap((own) =>
        powerOf(data, cmvs, day, withReadings(own)),
      )
    })
    .map((fields, place) => [sequenceId(place + 1), ...fields])

function powerOf(data: EldFileData, cmvs: Cmv[], day: number, entries: MeteredEntry[]): Field[][] {
  const up = powerUpOf(entries)
  if (!up) return []
  const down = shutDownOf(entries)
  const entered = enteredOdometers(data.manifest[day])
  const number = cmvNumber(cmvs, up.assetid)
  const vehicle = [number, cmvs[number - 1].vin, trailerNumbers(data), documentOf(data, day)]
  // Never on the day before.
  const upTime = Math.max(day, up.startTime - MINUTE)
  return [
    [POWER_UP, ...read(up, upTime, entered.start), ...vehicle],
    [SHUT_DOWN, ...read(down, down.startTime, entered.end), ...vehicle],
  ]
}

const read = ({ miles, hours, lat, lon }: MeteredEntry, time: number, entered: number): Field[] => [
  convertToEventDate(time),
  convertToEventTime(time),
  entered || Math.round(miles),
  hours.toFixed(2),
  lat.toFixed(2),
  lon.toFixed(2),
]

function powerUpOf(entries: MeteredEntry[]): MeteredEntry | undefined {
  if (!entries.some(({ dutyStatus }) => dutyStatus === DRIVING)) return undefined
  const [first] = entries
    .filter(({ dutyStatus, miles }) => [DRIVING, ON_DUTY].includes(dutyStatus) && miles > 0)
    .toSorted((one, other) => one.miles - other.miles)
  return first
}

/** The first rest or work after the last drive; where personal conveyance ends the day, its last entry. */
function shutDownOf(entries: MeteredEntry[]): MeteredEntry {
  const last = entries.findLastIndex(({ dutyStatus }) => dutyStatus === DRIVING)
  const after = entries
    .slice(last + 1)
    .find(({ dutyStatus, miles }) => [OFF_DUTY, SLEEPER, ON_DUTY].includes(dutyStatus) && miles > 0)
  return after ?? entries[entries.length - 1]
}

function documentOf({ summaries }: EldFileData, day: number): string {
  const summary = summaries.find(({ RouteDay }) => RouteDay === day)
  const document = withoutCommas(shippingDocument(summary?.RouteTrackingID))
  return document && document !== 'NULL' ? document : 'MISSING'
}
