import type { Random } from '../random.ts'

/** Of a hundred times. */
const SHARES = {
  // Of visits.
  ...{ isOdd: 60, planChanges: 15 },
  // Of days.
  ...{ isBrisk: 50, forgetsDuty: 15, isAsleep: 5, swapsOrder: 20, comesTwice: 15, sleepsThere: 25 },
  ...{ isDueByEvening: 15, isTold: 10, isLate: 8, isDayLate: 8, isDayEarly: 8 },
  // Of drivers.
  ...{ hasStreet: 15, hasNeighbours: 80, loadsAtHome: 25 },
}
export type Habit = keyof typeof SHARES

export const does = ({ random }: { random: Random }, habit: Habit) => random.chance(SHARES[habit])
