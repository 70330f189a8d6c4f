// The log day that the driver looks at. Written by elog/day/ only; its violations also by hos/.

import { record } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Duty, ElogRow } from './elogRow.ts'

export type ELogData = {
  currentLogDate: number
  /** The log day whose rows the lists below hold; 0 before the first is loaded. */
  loadedDay: number
  items: LogItem[]
  violations: Violation[]
  /** Today's, whatever day is shown. */
  currentDayViolations: Violation[]
  specialMove: LogSpan[]
  border: LogSpan[]
  fuelItems: FuelItem[]
  elogInspItems: InspectionItem[]
  logIsSigned: boolean
  /** Whether the driver needs no log of his duties on that day, as an officer is told. */
  isExempt: boolean
  /** The day's short-haul option. -1: none. 0: 395.1(e)(1). 1: 395.1(e)(2), for drivers without a commercial licence. */
  found70: -1 | 0 | 1
  /** Hours off duty that the day defers, and that it makes up for. */
  found300: 0 | 1 | 2
  found310: 0 | 1 | 2
}

/** A duty row as the driver sees it. */
export type LogItem = {
  status: Duty
  /** The duty that an officer and the log editor are shown. Under an exemption it differs from `status`. */
  exemptStatus: Duty
  startTime: number
  endTime: number
  lat: string | null
  lon: string | null
  city: string
  state: string
  cityDist: string
  odometer: number | null
  /** The special move that begins within this duty, and when it begins. Both 0 without one. */
  moveType: number
  moveTypeStartTime: number
  reason: string
  violation: string
  eventstatus: number
  assetid: number | null
  authority: string
  /** Letters if the driver has claimed the exemption by hand, else empty: the agriculture exemption, and the short-haul radius. */
  manualExemption: string
  mile100ManualExemption: string
  /** "W": waiting time at an oil field. */
  waitTime: string
  /** "B": on duty, but it counts as the 30-minute break. */
  restBreakOnDuty: string
  agExempt: boolean
  short100Exempt: boolean
}

export type Violation = {
  desc: string
  startViolation: number
  endViolation: number
  reason: string
  /** 0 US, 1 Canada. */
  country: 0 | 1
  countryLocationStart: string
  countryLocationEnd: string
}

export type LogSpan = { status: number; startTime: number; endTime: number; reason: string }

export type FuelItem = {
  startTime: number
  endTime: number
  city: string
  state: string
  odometer: number | null
  assetid: number | null
}

export type InspectionItem = {
  row: ElogRow
  status: number
  startTime: number
  endTime: number
  inspectionTime: number
  odometer: number | null
  /** How many things need attention. */
  defects: number
  inspectionassetid: number
  assetID2: number | null
  trailername: string
  comment: string
  city: string
  state: string
  lat: string
  lon: string
  resolution: string
  resolvedBy: string
  parts: string
}

export const eLogData = record<ELogData>(() => ({
  currentLogDate: todayMidnight(),
  loadedDay: 0,
  items: [],
  violations: [],
  currentDayViolations: [],
  specialMove: [],
  border: [],
  fuelItems: [],
  elogInspItems: [],
  logIsSigned: false,
  isExempt: false,
  found70: -1,
  found300: 0,
  found310: 0,
}))
