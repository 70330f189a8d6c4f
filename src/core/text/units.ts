export const SECOND = 1000
export const MINUTE = 60 * SECOND
export const HOUR = 60 * MINUTE
/** A day of 24 hours. A log day may have 23 or 25: step between log days with `dayDelta`. */
export const DAY_UNIX = 24 * HOUR

/** Kilometres in a statute mile. */
export const KM_CONV = 1.609344
export const MILES_PER_KM = 0.621371

/** Metres a second times this are miles an hour. */
export const MPS_TO_MPH = 2.23694
