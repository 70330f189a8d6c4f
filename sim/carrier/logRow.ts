import { type HomeZone, offsetAt } from '../../src/core/time/clock.ts'

/** A row of a driver's log as it travels between phone and server. What has no value travels as 0. */
export type LogRow = {
  DUTYSTATUS: number
  STARTTIME: number
  ENDTIME: number
  LAT: string | number
  LON: string | number
  CITY: string | number
  STATE: string | number
  INSPECTIONTIME: string | number
  DEFECTS: string | number
  VIOLATION: string | number
  REASON: string | number
  TIMEZONE: number
  ODOMETER: number
  ASSETID: number
  INSPECTION_ASSETID: number
  EVENT_STATUS: number
  FORCE_OFF: number
  DRIVE_ODOM_EDIT: number
  AUTHORITY: string | number
}

type Given = Partial<LogRow> & Pick<LogRow, 'DUTYSTATUS' | 'STARTTIME' | 'ENDTIME'>

export const logRow = (given: Given, zone: HomeZone): LogRow => ({
  LAT: 0,
  LON: 0,
  CITY: 0,
  STATE: 0,
  INSPECTIONTIME: 0,
  DEFECTS: 0,
  VIOLATION: 0,
  REASON: 0,
  TIMEZONE: -offsetAt(given.STARTTIME, zone),
  ODOMETER: 0,
  ASSETID: 0,
  INSPECTION_ASSETID: 0,
  EVENT_STATUS: 1,
  FORCE_OFF: 0,
  DRIVE_ODOM_EDIT: 0,
  AUTHORITY: 0,
  ...given,
})

/** `AUTHORITY` holds 12 texts. This one tells where the row began: "Joplin, MO -- 1 Miles N". */
const DIRECTION_SLOT = 8
export const authorityAt = (direction: string) =>
  Array.from({ length: 12 }, (_, slot) => (slot === DIRECTION_SLOT ? direction : '')).join('|')
