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

/**
 * What the app doesn't have right yet, and why. Such things don't happen unless a test is started with `OPEN=1`. Whoever mends one
 * deletes its line here.
 */
const OPEN: Record<string, string> = {
  isLate: 'Who works past midnight begins the next day there, and not where he has slept.',
}

export const isPlayed = (what: string) => !(what in OPEN) || process.env.OPEN !== undefined

export const does = ({ random }: { random: Random }, habit: Habit) =>
  random.chance(SHARES[habit]) && isPlayed(habit)
