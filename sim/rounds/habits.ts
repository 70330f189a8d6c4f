import type { Random } from '../random.ts'

/** How often it happens, of a hundred visits, days or drivers. */
const SHARES = {
  // Visits.
  /** He halts in one of the ways in `oddities.ts`. */
  isOdd: 60,
  planChanges: 15,

  // Days.
  /** He leaves and comes at full speed, without a slow stretch across the yard. */
  isBrisk: 50,
  forgetsDuty: 15,
  /** He sets off in Sleeper. */
  isAsleep: 5,
  swapsOrder: 20,
  comesTwice: 15,
  sleepsThere: 25,
  isDueByEvening: 15,
  /** The office sends him by phone, and plans the stops only when he has been there. */
  isTold: 10,
  /** He brings the last load just before midnight. */
  isLate: 8,
  isDayLate: 8,
  isDayEarly: 8,

  // Drivers.
  /** All of his customers live in one street. */
  hasStreet: 15,
  hasNeighbours: 80,
  loadsAtHome: 25,
}
export type Habit = keyof typeof SHARES

export const does = ({ random }: { random: Random }, habit: Habit) => random.chance(SHARES[habit])
