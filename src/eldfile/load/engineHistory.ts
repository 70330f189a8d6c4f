import { db } from '../../config/db.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { placeFrom } from '../../core/lists.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import type { TruckAt } from '../../manifest/fields/trucksOn.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

type EngineRecord = Pick<PeriodicRow, 'assetid' | 'transtime' | 'vin' | 'iosixstr'>

/** The engines' stored records by truck id, oldest first. A record's text is parsed only when a value of it is needed. */
export type EngineHistory = ReadonlyMap<number, readonly EngineRecord[]>

/** `odometer`: in miles, not rounded. `engineHours`: rounded to a tenth. Undefined: unknown. */
export type Reading = { odometer?: number; engineHours?: number }

const DAYS_BEFORE = 14
const RECORDS = `SELECT assetid, transtime, vin, iosixstr FROM periodic
  WHERE peopleid = ? AND transtime >= ? AND transtime < ? ORDER BY transtime`

/** The driver's records of today and the two weeks before; undefined if they can't be read. */
export async function loadEngineHistory(
  driver: number,
  now: number,
  truckAt: TruckAt,
): Promise<EngineHistory | undefined> {
  const history = new Map<number, EngineRecord[]>()
  // One day at a time: to read all of them at once would hold up the screen.
  for (let back = DAYS_BEFORE; back >= 0; back--) {
    const day = dayDelta(now, -back)
    const found = await db.tryRead<EngineRecord>(RECORDS, [driver, day, Math.min(dayDelta(day, 1), now)])
    if (!found.ok) return undefined
    for (const record of found.value) {
      const truck = truckAt(record.transtime, record.assetid) ?? 0
      const known = history.get(truck)
      if (known) known.push(record)
      else history.set(truck, [record])
    }
  }
  deviceLog('ELDFILEGEN: initIosixes complete')
  return history
}

function lastBefore(history: EngineHistory, truck: number, time: number): EngineRecord | undefined {
  const records = history.get(truck) ?? []
  return records[placeFrom(records, time, ({ transtime }) => transtime) - 1]
}

function readingOf(record: Pick<EngineRecord, 'iosixstr'> = { iosixstr: '' }): Reading {
  const { km, engineHours } = engineReading(record)
  return { odometer: km / KM_CONV || undefined, engineHours: Math.round(engineHours * 10) / 10 || undefined }
}

export const newestReading = (history: EngineHistory, truck: number): Reading =>
  readingOf(history.get(truck)?.at(-1))

/** The engine hours in the last record of the five minutes after `time`; undefined without one. */
export function engineHoursSoonAfter(
  history: EngineHistory,
  truck: number,
  time: number,
): number | undefined {
  const record = lastBefore(history, truck, time + 5 * MINUTE)
  return record && record.transtime > time ? readingOf(record).engineHours : undefined
}

/** The engine hours in the last record before `startTime`; 0 without one. */
export const engineHoursAt = (
  history: EngineHistory,
  { assetid, startTime }: { assetid: number; startTime: number },
) => readingOf(lastBefore(history, assetid, startTime)).engineHours ?? 0

/** The miles and hours that the truck ran from `time` to the end of the log day, or from its first record if that is later; 0 if unknown. */
export function accumulatedFrom(history: EngineHistory, truck: number, time: number): Required<Reading> {
  const start = readingOf(lastBefore(history, truck, time) ?? history.get(truck)?.[0])
  const end = readingOf(lastBefore(history, truck, dayDelta(time, 1)))
  const way = (from = NaN, to = NaN) => Math.max(0, to - from) || 0
  return {
    odometer: way(start.odometer, end.odometer),
    engineHours: way(start.engineHours, end.engineHours),
  }
}

/** The truck of the day's last record; 0 if it has none. */
export function truckOfDay(history: EngineHistory, day: number): number {
  const lastAt = (truck: number) => lastBefore(history, truck, dayDelta(day, 1))?.transtime ?? 0
  const newest = [...history.keys()].toSorted((one, other) => lastAt(other) - lastAt(one))[0] ?? 0
  return lastAt(newest) >= day ? newest : 0
}

/** The VIN that the engine of each truck has told last. */
export const vinsOf = (history: EngineHistory): ReadonlyMap<number, string> =>
  new Map(
    [...history].map(([truck, records]) => [
      truck,
      cleanReason(records.findLast(({ vin }) => vin)?.vin ?? ''),
    ]),
  )
