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
  isBrisk: 'The position at which he stands is left out, and the next comes up to 5 minutes later.',
  isAsleep: 'Nothing follows his stops while he is in Sleeper.',
  isDueByEvening: 'Who delivers more than six hours before he is due has never been there.',
  isDayLate: 'A load that is delivered a day late has no visit.',
  hasEmptyBattery: 'A phone that is switched on where the truck stands finds its place only after 5 minutes.',
  isTold: 'What he did before the office entered the day shrinks to the moment in which he left.',
  loadsAtHome: 'His return to the warehouse where he began takes the place of the morning.',
  hasStreet: "On one street, neighbours have each other's visits.",
  hasNeighbours: 'Next door, too.',
  isLate: 'A second visit late in the night is missing.',
  lunchesThere: 'Of a visit that ends with "Depart", only the end is left if a farm is next door.',
  parksNearby: 'A long lunch next door beats a short visit.',
  isUnderRoof: "Who has said under a roof that he is there can't arrive next door.",
  beginsWork: 'Where he has slept, he has been there since midnight, or since 5 minutes after he began.',
}

export const isPlayed = (what: string) => !(what in OPEN) || process.env.OPEN !== undefined

export const does = ({ random }: { random: Random }, habit: Habit) =>
  random.chance(SHARES[habit]) && isPlayed(habit)
