/** What the driver did, or what happened: the `status` of a log row. */
export const OFF_DUTY = 0
export const SLEEPER = 1
export const DRIVING = 2
export const ON_DUTY = 3
export const CERTIFIED = 4
export const TRUCK_PRE_TRIP = 6
export const TRUCK_POST_TRIP = 7
export const TRAILER_PRE_TRIP = 8
export const TRAILER_POST_TRIP = 9
export const US_VIOLATION = 10
export const CANADIAN_VIOLATION = 11
/** A Canadian violation north of 60° N. Only older logs have a code of its own for it. */
export const NORTHERN_VIOLATION = 12
export const YARD_MOVE = 21
export const PERSONAL_CONVEYANCE = 22
export const FUEL = 30
export const LEFT_RADIUS = 40
/** The whole day is claimed for the short-haul radius, or for that of drivers without a commercial licence. */
export const SHORT_HAUL_DAY = 70
export const NON_CDL_DAY = 71
export const INTERMEDIATE_LOG = 80
/** One inspection of truck and trailer together, on the Canadian form. */
export const CANADIAN_PRE_TRIP = 101
export const CANADIAN_POST_TRIP = 102
export const ENGINE_STOPPED = 131
export const ENGINE_STARTED = 132
export const DEVICE_POWERED = 133
export type PowerCycle = typeof ENGINE_STOPPED | typeof ENGINE_STARTED | typeof DEVICE_POWERED
/** The code is this plus the driver's cycle in the country that he enters, as `cycleList` counts: 203 for Canada's cycle 1. */
export const BORDER_CROSSED = 200
/** The highest of these codes: Alberta's own rules are the last cycle. */
export const BORDER_TO_ALBERTA = BORDER_CROSSED + 8
/** Canada: a day may leave one or two hours off duty to the next one, which makes up for them. The code is this plus their number. */
export const HOURS_DEFERRED = 300
export const HOURS_MADE_UP = 310

export const INSPECTIONS = [
  TRUCK_PRE_TRIP,
  TRUCK_POST_TRIP,
  TRAILER_PRE_TRIP,
  TRAILER_POST_TRIP,
  CANADIAN_PRE_TRIP,
  CANADIAN_POST_TRIP,
]

export type Duty = typeof OFF_DUTY | typeof SLEEPER | typeof DRIVING | typeof ON_DUTY

/** Who recorded a row: the device, the driver, or the carrier's office. */
export const RECORDED = 0
export const BY_DRIVER = 1
export const BY_OFFICE = 2

/** Letters in a row's `authority`. Each claims an exemption in a slot of its own; the first one does so in two. */
export const CLAIMED_BY_HAND = 'M'
export const WAITED_AT_WELL = 'W'
export const SIXTEEN_HOUR_DAY = 'S'
export const BREAK_ON_DUTY = 'B'

/** A row of the table `elog`. Times in ms since the epoch. */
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
  /** What the server has heard of it: `elog/rows/heard.ts`. */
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
  /** 1 lets the server overrule the day, which is off duty only for want of anything better. */
  forceoff: number | null
  /** Twelve slots joined by "|", read and written through `getAuthority` and `setAuthority`. */
  authority: string | null
  /** 1: the driver has edited the odometer of this drive. */
  driveodomedit: number
  citydist: string | null
}

/** A row before it is stored. */
export type NewElogRow = Omit<ElogRow, 'rowid'>
