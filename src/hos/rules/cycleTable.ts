/** All in hours, except `days`. */
export type Shift = {
  driving: number
  /** The time off duty before a new shift. */
  rest: number
  /** How long after its beginning the driver may still drive. If not given, his short-haul exceptions decide. */
  window?: number
}

export type Cycle = Shift & {
  hours: number
  /** North of latitude 60. */
  northHours?: number
  days: number
  /** By provincial law, which limits the shift alone. */
  isProvincial?: true
}

export const US_SHIFT: Shift = { driving: 11, rest: 10 }
export const CANADIAN_SHIFT = { driving: 13, rest: 8, window: 16 }

/** By the number that the settings store: 4 is California's cycle, 7 that of Texas, 8 Alberta's. An exempt driver has 0. */
const CYCLES: Record<number, Cycle | undefined> = {
  1: { ...US_SHIFT, hours: 60, days: 7 },
  2: { ...US_SHIFT, hours: 70, days: 8 },
  3: { ...CANADIAN_SHIFT, hours: 70, northHours: 80, days: 7 },
  4: { ...US_SHIFT, driving: 12, window: 16, hours: 80, days: 8 },
  5: { ...CANADIAN_SHIFT, hours: 112, days: 8 },
  6: { ...CANADIAN_SHIFT, hours: 120, days: 14 },
  7: { driving: 12, rest: 8, window: 15, hours: 70, days: 7 },
  8: { ...CANADIAN_SHIFT, window: 15, hours: 1000, days: 7, isProvincial: true },
}

export const cycleOf = (selection: number): Cycle | undefined => CYCLES[selection]

const RESTARTS: Record<number, number | undefined> = { 0: 0, 1: 24, 2: 34, 3: 36, 4: 72 }

/** Hours off duty, by the number under which the settings store a restart; undefined for an unknown number. */
export const restartOf = (selection: number) => RESTARTS[selection]

/** Hours off duty that begin a new cycle; 0 where none does. */
export const getCycleResetHours = (selection: number) => restartOf(selection) ?? 34
