import { db } from '../../config/db.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

type EngineRecord = Pick<PeriodicRow, 'assetid' | 'transtime' | 'vin' | 'iosixstr'>

/** By truck, each from the oldest to the newest. A record's text is read only when it is asked for. */
export type EngineHistory = ReadonlyMap<number, readonly EngineRecord[]>

/** Undefined is unknown. Miles aren't rounded, hours to a tenth. */
export type Reading = { odometer?: number; engineHours?: number }

const DAYS_BEFORE = 14
const RECORDS = `SELECT assetid, transtime, vin, iosixstr FROM periodic
  WHERE peopleid = ? AND transtime >= ? AND transtime < ? ORDER BY transtime`

/** The driver's records of today and of two weeks before it; undefined when they can't be read. */
export async function loadEngineHistory(driver: number, now: number): Promise<EngineHistory | undefined> {
  const history = new Map<number, EngineRecord[]>()
  // A day at a time: all of them at once would hold the screen.
  for (let back = DAYS_BEFORE; back >= 0; back--) {
    const day = dayDelta(now, -back)
    const found = await db.tryRead<EngineRecord>(RECORDS, [driver, day, Math.min(dayDelta(day, 1), now)])
    if (!found.ok) return undefined
    for (const record of found.value) {
      const known = history.get(record.assetid ?? 0)
      if (known) known.push(record)
      else history.set(record.assetid ?? 0, [record])
    }
  }
  deviceLog('ELDFILEGEN: initIosixes complete')
  return history
}

function lastBefore(history: EngineHistory, truck: number, time: number): EngineRecord | undefined {
  const records = history.get(truck) ?? []
  let [from, to] = [0, records.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (records[middle].transtime < time) from = middle + 1
    else to = middle
  }
  return records[from - 1]
}

function readingOf(record: EngineRecord | undefined): Reading {
  if (!record) return {}
  const { km, engineHours } = engineReading(record)
  return {
    odometer: Number.isNaN(km) ? undefined : km / KM_CONV,
    engineHours: Number.isNaN(engineHours) ? undefined : Math.round(engineHours * 10) / 10,
  }
}

export const newestReading = (history: EngineHistory, truck: number): Reading =>
  readingOf(history.get(truck)?.at(-1))

/** Of the newest record in the five minutes after that time. */
export function engineHoursSoonAfter(
  history: EngineHistory,
  truck: number,
  time: number,
): number | undefined {
  const record = lastBefore(history, truck, time + 5 * MINUTE)
  return record && record.transtime > time ? readingOf(record).engineHours : undefined
}

/** The newest that were told by then; 0 without any. */
export const engineHoursAt = (
  history: EngineHistory,
  { assetid, startTime }: { assetid: number; startTime: number },
) => readingOf(lastBefore(history, assetid, startTime)).engineHours ?? 0

/** What the truck ran from that time to the end of its log day. A device may have begun to tell only then. */
export function accumulatedFrom(history: EngineHistory, truck: number, time: number): Required<Reading> {
  const start = readingOf(lastBefore(history, truck, time) ?? history.get(truck)?.[0])
  const end = readingOf(lastBefore(history, truck, dayDelta(time, 1)))
  return {
    odometer: Math.max(0, (end.odometer ?? 0) - (start.odometer ?? 0)),
    engineHours: Math.max(0, (end.engineHours ?? 0) - (start.engineHours ?? 0)),
  }
}

/** The truck that the day's newest record tells of; 0 without any. */
export function truckOfDay(history: EngineHistory, day: number): number {
  const [newest] = [...history.keys()]
    .flatMap((truck) => lastBefore(history, truck, dayDelta(day, 1)) ?? [])
    .filter(({ transtime }) => transtime >= day)
    .toSorted((one, other) => other.transtime - one.transtime)
  return newest?.assetid ?? 0
}

/** Steps from VIN to VIN along the index: half a year of records holds a handful. */
const VINS = `WITH RECURSIVE vins(vin) AS (
    SELECT MIN(vin) FROM periodic
    UNION ALL SELECT (SELECT MIN(vin) FROM periodic WHERE vin > vins.vin) FROM vins WHERE vin IS NOT NULL
  )
  SELECT vin, (
    SELECT assetid FROM periodic WHERE periodic.vin = vins.vin AND +peopleid = ? AND assetid IS NOT NULL
    ORDER BY assetid LIMIT 1
  ) AS truck FROM vins WHERE vin IS NOT NULL ORDER BY vin`

/** The VIN that the engine of each truck has told. */
export async function loadEngineVins(driver: number): Promise<ReadonlyMap<number, string>> {
  const rows = await db.read<{ vin: string; truck: number | null }>(VINS, [driver])
  return new Map(rows.flatMap(({ vin, truck }) => (truck === null ? [] : [[truck, vin] as const])))
}
