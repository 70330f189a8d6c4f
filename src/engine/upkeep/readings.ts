import { db } from '../../config/db.ts'
import { APPS_OWN_ROW, engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** A value that the engine left out is 0. `isHeard`: this phone has heard it, and nobody knows what the engine told before. */
export type Reading = { at: number; assetid: number; isHeard: boolean } & ReturnType<typeof engineReading>

/**
 * The stored records of all trucks from `from` until just before `to`, oldest first. `driver`: leaves out those of other drivers. Undefined
 * if they can't be read.
 */
export async function readingsBetween(
  from: number,
  to: number,
  driver?: number,
): Promise<Reading[] | undefined> {
  const rows = await db.tryRead<StoredReading>(
    `SELECT transtime, assetid, iosixstr, pluginmfg FROM periodic
     WHERE transtime >= ?1 AND transtime < ?2 AND (?3 IS NULL OR peopleid IN (?3, 0)) ORDER BY transtime`,
    [from, Math.min(to, Date.now()), driver ?? null],
  )
  return rows.ok ? rows.value.map(readingOf) : undefined
}

export type StoredReading = Pick<PeriodicRow, 'transtime' | 'assetid' | 'iosixstr'> & { pluginmfg?: number }

export function readingOf(row: StoredReading): Reading {
  const { kmh, km, engineHours, lat, lon, course } = engineReading(row)
  return {
    at: row.transtime,
    assetid: row.assetid,
    isHeard: row.pluginmfg === APPS_OWN_ROW,
    kmh: kmh || 0,
    km: km || 0,
    engineHours: engineHours || 0,
    lat: lat || 0,
    lon: lon || 0,
    course: course || 0,
  }
}

type TruckId = number | null | undefined

/** The ids 0 and 1 name no truck, and fit any. */
export const isTruck = (id: TruckId) => (id ?? 0) > 1
export const isSameTruck = (one: TruckId, other: TruckId) => !isTruck(one) || !isTruck(other) || one === other
