/** What the driver did, or what happened: the `status` of a log row. */
export const OFF_DUTY = 0
export const SLEEPER = 1
export const DRIVING = 2
export const ON_DUTY = 3
export const CERTIFIED = 4
export const US_VIOLATION = 10
export const CANADIAN_VIOLATION = 11
export const YARD_MOVE = 21
export const PERSONAL_CONVEYANCE = 22
export const INTERMEDIATE_LOG = 80

export type Duty = typeof OFF_DUTY | typeof SLEEPER | typeof DRIVING | typeof ON_DUTY

/** Who recorded a row: the device, the driver, or the carrier's office. */
export const RECORDED = 0
export const BY_DRIVER = 1
export const BY_OFFICE = 2

/** A row of the tables `elog` and `elogedit`. Times in ms since the epoch. */
export type ElogRow = {
  rowid: number
  peopleid: number
  /** The start of the log day that holds `starttime`. */
  logdate: number
  status: number
  starttime: number
  endtime: number
  eventstatus: number
  lat: string | null
  lon: string | null
  /** 0 waits for the server, 1 is sent. */
  uploaded: number
  city: string | null
  state: string | null
  inspectiontime: string | null
  defects: string | null
  violation: string | null
  reason: string
  odometer: number | null
  assetid: number | null
  inspectionassetid: number | null
  resolvedby: string | null
  resolution: string | null
  parts: string | null
  timezone: number
  forceoff: number | null
  /** Twelve slots joined by "|", read and written through `getAuthority` and `setAuthority`. */
  authority: string | null
  driveodomedit: number
  citydist: string | null
}

/** A row before it is stored. */
export type NewElogRow = Omit<ElogRow, 'rowid'>
