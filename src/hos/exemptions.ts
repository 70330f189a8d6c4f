import type { LogItem, Violation } from '../records/eLogData.ts'

/** How the vehicle stood to a short-haul radius around the day's first stop. */
export type Radius = { isOutside: boolean; airMiles: number; stop?: { lat: number; lon: number } }

const OUTSIDE: Radius = { isOutside: true, airMiles: 0 }

/** Of the shown day, as the other questions here. */
export const isOutsideShortHaul100Exemption = (): Radius => OUTSIDE
export const isOutsideShortHaulNonCDL150Exemption = (): Radius => OUTSIDE

export const isShortHaul16 = (_items?: LogItem[]) => false
export const hasWaitTime = (_items?: LogItem[]) => false
export const hasRestBreakOnDuty = (_items?: LogItem[]) => false

/** Length of the running break in ms, by whole minutes of the clock. */
export const breakMinutes = () => 0

/** Whether the driver sees a violation under the rules in force. */
export const eLogViolationFilter = (_violation: Violation) => false
