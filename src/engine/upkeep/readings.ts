import { db } from '../../config/db.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

/** What the engine left out is 0. */
export type Reading = { at: number; assetid: number } & ReturnType<typeof engineReading>

/** The stored records of all trucks and drivers from `from` to just before `to`, oldest first. None from the future. */
export async function readingsBetween(from: number, to: number): Promise<Reading[] | undefined> {
  const rows = await db.tryRead<StoredReading>(
    'SELECT transtime, assetid, iosixstr FROM periodic WHERE transtime >= ? AND transtime < ? ORDER BY transtime',
    [from, Math.min(to, Date.now())],
  )
  return rows.ok ? rows.value.map(readingOf) : undefined
}

export type StoredReading = Pick<PeriodicRow, 'transtime' | 'assetid' | 'iosixstr'>

export function readingOf(row: StoredReading): Reading {
  const { kmh, km, engineHours, lat, lon, course } = engineReading(row)
  return {
    at: row.transtime,
    assetid: row.assetid,
    kmh: kmh || 0,
    km: km || 0,
    engineHours: engineHours || 0,
    lat: lat || 0,
    lon: lon || 0,
    course: course || 0,
  }
}

/** The ids 0 and 1 name no truck, and fit any. */
export const isSameTruck = (one: number | null, other: number | null) =>
  (one ?? 0) <= 1 || (other ?? 0) <= 1 || one === other
