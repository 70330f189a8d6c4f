import { convertToEventTime } from '../../core/eldValues.ts'
import {
  DRIVING,
  INTERMEDIATE_LOG,
  OFF_DUTY,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  SLEEPER,
  YARD_MOVE,
} from '../../records/log/elogRow.ts'
import { convertToEventDate, eventOf, sequenceId } from '../lines/fields.ts'
import type { DutyEntry } from '../load/dutyEntries.ts'
import { daysOf, type EldFileData } from '../load/load.ts'
import { trucksOfDay } from './trucksOfDay.ts'
import { type Cmv, cmvNumber } from './vehicles.ts'

/** Event type and code for each status. Rows with another status don't get here. */
const EVENTS: Record<number, [type: number, code: number]> = {
  [OFF_DUTY]: [1, 1],
  [SLEEPER]: [1, 2],
  [DRIVING]: [1, 3],
  [ON_DUTY]: [1, 4],
  [YARD_MOVE]: [3, 2],
  [PERSONAL_CONVEYANCE]: [3, 1],
  [INTERMEDIATE_LOG]: [2, 1],
}

export type ListedEvent = DutyEntry & { sequence: number; record: string }

/** The driver's record of duty status, numbered through over all days. */
export function eventsOf(data: EldFileData, cmvs: Cmv[], userNumber: number): ListedEvent[] {
  const events: ListedEvent[] = []
  for (const day of daysOf(data)) {
    const records = trucksOfDay(data, day).flatMap(({ entries }) => entries)
    for (const entry of records.toSorted((one, other) => one.startTime - other.startTime)) {
      const sequence = events.length + 1
      const [type, code] = EVENTS[entry.dutyStatus]
      // The law's fields in their order. The first 1 is an active record. Then comes who made it: 1 is the device, 2 the driver.
      // The second 1 is the distance since the last position. The zeros at the end: no malfunction, and no data diagnostic.
      const record = eventOf([
        sequenceId(sequence),
        1,
        entry.eventStatus + 1,
        type,
        code,
        convertToEventDate(entry.startTime),
        convertToEventTime(entry.startTime),
        entry.driven <= MOST_MILES ? Math.round(entry.driven) : 0,
        Math.min(entry.elapsedHours, MOST_HOURS).toFixed(1),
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

const MOST_MILES = 9999
const MOST_HOURS = 99.9

/** Without needless zeros: 41.5, -87. */
const twoDecimals = (degrees: number) => Number(degrees.toFixed(2))
