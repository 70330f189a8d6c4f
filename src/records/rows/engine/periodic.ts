/** A record that the engine device writes about every minute. */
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
  /** The driver whose log tells driving at that time; 0: nobody's. */
  covered: number
  pluginmfg: number
}

/** The app's own record of what it has heard, in `pluginmfg`. */
export const APPS_OWN_ROW = 30

/** Reads speed, odometer and place from a record. What the engine left out is NaN. */
export function engineReading({ iosixstr }: Pick<PeriodicRow, 'iosixstr'>) {
  const fields = iosixstr.split(',').map(Number.parseFloat)
  const [, kmh = NaN, km = NaN, engineHours = NaN, lat = NaN, lon = NaN, , course = NaN] = fields
  // Live lines tell whole km, too. With fractions here, the odometer of a standing truck would run back by a mile.
  return { kmh, km: Math.trunc(km), engineHours, lat, lon, course }
}

/** In SQL: the record's speed, its second field, is above 5 whole mph, as the motion test counts them: 9 km/h are 5 mph. */
export const IS_MOVING = "CAST(substr(iosixstr, instr(iosixstr, ',') + 1) AS INTEGER) > 9"
