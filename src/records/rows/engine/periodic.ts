/** What the engine device recorded every minute or so. */
export type PeriodicRow = {
  rowid: number
  peopleid: number
  assetid: number
  histtime: number
  /** -1 while its real time isn't known. */
  transtime: number
  recordtime: number
  /** The record's fields, joined by commas. */
  iosixstr: string
  firmware: string | number | null
  vin: string | null
  uploaded: number
  /** The driver whose log explains it; 0 for none. */
  covered: number
  pluginmfg: number
}

/** Where the truck was by a record: its fields begin with rpm and speed. What the engine left out is NaN. */
export function engineReading({ iosixstr }: Pick<PeriodicRow, 'iosixstr'>) {
  const [, kmh, km, engineHours, lat, lon, , course] = iosixstr.split(',').map(Number.parseFloat)
  // Whole km, as of a live line: else the log's odometer would run back by a mile in a truck that stands.
  return { kmh, km: Math.trunc(km), engineHours, lat, lon, course }
}

/** In SQL: the record's speed, its second field, is above 5 whole km/h. */
export const IS_MOVING = "CAST(substr(iosixstr, instr(iosixstr, ',') + 1) AS INTEGER) > 5"
