import { convertToEventTime } from '../../core/eldValues.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import {
  DRIVING,
  INTERMEDIATE_LOG,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  SLEEPER,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import type { Manifest } from '../../records/route/routeData.ts'
import { convertToEventDate, eventOf, sequenceId } from '../lines/fields.ts'
import { type DutyEntry, entriesOf } from '../load/dutyEntries.ts'
import { daysOf, type EldFileData } from '../load/load.ts'
import { drivesOf, levelledDay } from './levelledDay.ts'
import { type MeteredEntry, withReadings } from './readings.ts'
import { type Cmv, cmvNumber } from './vehicles.ts'

/** Event type and code of each status. No other reaches the list. */
const EVENTS: Record<number, [type: number, code: number]> = {
  [OFF_DUTY]: [1, 1],
  [SLEEPER]: [1, 2],
  [DRIVING]: [1, 3],
  [ON_DUTY]: [1, 4],
  [YARD_MOVE]: [3, 2],
  [PERSONAL_CONVEYANCE]: [3, 1],
  [INTERMEDIATE_LOG]: [2, 1],
}
const LISTED = Object.keys(EVENTS).map(Number)

export type ListedEvent = DutyEntry & { sequence: number; record: string }

/** The driver's record of duty status, numbered through over all days. */
export function eventsOf(data: EldFileData, cmvs: Cmv[], userNumber: number): ListedEvent[] {
  const events: ListedEvent[] = []
  for (const day of daysOf(data)) {
    const entries = entriesOf(data.entries, LISTED, day)
    const records = drivesOf(entries, data.manifest[day]).flatMap((own) => drivenIn(own, data.manifest[day]))
    for (const entry of records.toSorted((one, other) => one.startTime - other.startTime)) {
      const sequence = events.length + 1
      const [type, code] = EVENTS[entry.dutyStatus]
      const record = eventOf([
        sequenceId(sequence),
        1,
        entry.eventStatus + 1,
        type,
        code,
        convertToEventDate(entry.startTime),
        convertToEventTime(entry.startTime),
        entry.accumulatedMiles,
        entry.elapsedHours,
        twoDecimals(entry.lat),
        twoDecimals(entry.lon),
        1,
        cmvNumber(cmvs, entry.assetid),
        userNumber,
        0,
        0,
      ])
      events.push({ ...entry, sequence, record })
    }
  }
  return events
}

/** What the truck ran since its first reading of the day. */
function drivenIn(entries: DutyEntry[], manifest: Manifest | undefined) {
  const levelled = levelledDay(withReadings(entries).map(withStoredHours), manifest)
  return levelled.records.map((entry) => ({
    ...entry,
    accumulatedMiles: accumulatedMiles(entry.miles, levelled.odometer),
    elapsedHours: elapsedHours(entry.hours, levelled.engineHours),
  }))
}

/** Where the engine tells no hours, the row itself may. */
function withStoredHours(entry: MeteredEntry): MeteredEntry {
  const stored = Number.parseFloat(getAuthority(entry.authority).engineHours)
  if (entry.hours || !entry.miles || Number.isNaN(stored)) return entry
  return { ...entry, hours: Number(stored.toFixed(1)) }
}

function accumulatedMiles(miles: number, base: number): number {
  const accumulated = base ? Math.round(miles) - Math.round(base) : 0
  return accumulated >= 0 && accumulated <= 9999 ? accumulated : 0
}

function elapsedHours(hours: number, base: number): string {
  const elapsed = Number(hours.toFixed(1)) - base
  if (elapsed < 0) return '0'
  return elapsed > 99.9 ? '99.9' : elapsed.toFixed(1)
}

/** In the shortest form: 41.5, -87. */
const twoDecimals = (degrees: number) => Number(degrees.toFixed(2))
