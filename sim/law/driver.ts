import type { Random } from '../random.ts'
import { type Law, lawfulDriving } from './judge.ts'
import { DAY, DRIVE, HOUR, type Log, OFF, ON, SLEEP } from './log.ts'

/** Before his first day a driver was off duty for so long. */
export const DAYS_BEFORE = 14
const DAYS = 15

/** Drives mostly as long as the law allows at most, and now and then a minute longer. */
export function fortnight(random: Random, law: Law): Log {
  const end = (DAYS_BEFORE + DAYS) * DAY
  const splits = random.oneOf([5, 40, 80])
  let firstPart = 0
  let log = OFF.repeat(DAYS_BEFORE * DAY + quarters(random, 0, 20))
  while (log.length < end) {
    log += shift(log, random, law)
    if (random.chance(splits)) {
      firstPart = firstPart ? 10 - firstPart : random.oneOf([2, 2.5, 3, 3, 4, 5, 7, 7, 7.5, 8])
      log += partOfSplit(random, firstPart)
    } else {
      firstPart = 0
      log += wholeRest(random)
    }
  }
  return log.slice(0, end)
}

function shift(before: Log, random: Random, law: Law): Log {
  let log = before + ON.repeat(quarters(random, 0, 1))
  for (let pieces = 1 + random.below(4); pieces > 0; pieces--) {
    log += DRIVE.repeat(driving(log, random, law))
    if (pieces > 1 || random.chance(20)) log += pause(random)
  }
  return log.slice(before.length)
}

/** Hours, in steps of a quarter. */
const quarters = (random: Random, least: number, most: number) =>
  least * HOUR + 15 * random.below((most - least) * 4 + 1)

function driving(log: Log, random: Random, law: Law): number {
  const wanted = random.chance(20) ? 12 * HOUR : quarters(random, 1, 6)
  if (random.chance(2)) return wanted
  return lawfulDriving(log, law, wanted) + (random.chance(3) ? 1 : 0)
}

function pause(random: Random): Log {
  const work = random.chance(20) ? ON.repeat(quarters(random, 0, 3)) : ''
  if (random.chance(50)) return work + ON.repeat(random.oneOf([15, 29, 30, 45, 60, 120]))
  return random.oneOf([OFF, SLEEP]).repeat(random.oneOf([15, 29, 30, 30, 45, 60, 120, 179, 180, 240])) + work
}

const nearly = (random: Random, hours: number) => hours * HOUR + random.oneOf([0, 0, 0, 0, 0, 15, 60, 1, -1])

function partOfSplit(random: Random, hours: number): Log {
  const duty = hours < 7 && random.chance(40) ? OFF : SLEEP
  const before = random.chance(15) ? OFF.repeat(quarters(random, 0, 2)) : ''
  return before + duty.repeat(nearly(random, hours))
}

const wholeRest = (random: Random) =>
  random
    .oneOf([OFF, SLEEP])
    .repeat(nearly(random, random.oneOf([8, 10, 10, 10, 11, 12, 13, 14, 24, 34, 36, 48, 72])))
