import type { Random } from '../random.ts'

/** Of a hundred times. */
const SHARES = {
  // Of visits.
  ...{ underRoof: 15, saysArrival: 15, saysDeparture: 15 },
  ...{ tapsEarly: 10, tapsLate: 10, tapsTwice: 5, tapsWrongLine: 5 },
  ...{ isOff: 4, isOffAtNight: 20, sleepsThere: 30, planChanges: 15 },
  // Of days.
  ...{ isLate: 30, isTold: 15, comesTwice: 30 },
  // Of drivers.
  hasHub: 30,
}
export type Habit = keyof typeof SHARES

export const does = ({ random }: { random: Random }, habit: Habit) => random.chance(SHARES[habit])
