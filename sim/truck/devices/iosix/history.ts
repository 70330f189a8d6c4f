import type { TruckState } from '../../truck.ts'

export type Happening = 'periodic' | 'engine on' | 'engine off' | 'power on'

export type Sample = Pick<
  TruckState,
  'vin' | 'ignition' | 'speedKmh' | 'rpm' | 'odometerKm' | 'engineHours'
> & {
  at: number
  /** Seconds since the device got power. Without satellites it knows no other time. */
  uptimeSeconds: number
  fix?: { lat: number; lon: number; headingDegrees: number }
}

export type HistoryRecord = Sample & { sequence: number; kind: Happening }
export type SavedHistory = { next: number; records: HistoryRecord[] }
export type History = ReturnType<typeof deviceHistory>

const SEQUENCE_NUMBERS = 65536
/** A week of driving without a break. */
const CAPACITY = 10_080

/** A device's flash memory. It keeps its records without power; when it is full, the oldest one is dropped. */
export function deviceHistory(saved: SavedHistory = { next: 100, records: [] }) {
  let { next } = saved
  const records = [...saved.records]
  const deleted: HistoryRecord[] = []

  return {
    /** The records that the device still holds, oldest first. */
    held: records as readonly HistoryRecord[],
    deleted: deleted as readonly HistoryRecord[],
    nextSequence: () => next,
    /** Empties the memory, and numbers on from here. 65530, for example, is just before the numbers begin again at 0. */
    beginsAt(sequence: number): void {
      records.length = 0
      next = sequence
    },
    add(kind: Happening, sample: Sample): void {
      records.push({ ...sample, kind, sequence: next })
      next = (next + 1) % SEQUENCE_NUMBERS
      if (records.length > CAPACITY) records.shift()
    },
    find: (sequence: number) => records.find((record) => record.sequence === sequence),
    delete(sequence: number): void {
      const index = records.findIndex((record) => record.sequence === sequence)
      if (index >= 0) deleted.push(...records.splice(index, 1))
    },
    saved: (): SavedHistory => ({ next, records }),
  }
}
