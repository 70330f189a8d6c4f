import type { Random } from '../random.ts'
import { CANADIAN_TEAM } from './canada.ts'
import { type Law, lawfulDriving } from './judge.ts'
import { ABROAD, DAY, DRIVE, EXEMPT, HOUR, type Log, OFF, ON, SLEEP, WAIT } from './log.ts'
import { US_WELL } from './us.ts'

/** Days off duty before the driver's first day of work. */
export const DAYS_BEFORE = 14
/** One more than a fortnight: Canada asks for a day off in the 14 days before any driving. */
const DAYS = 17

const SHIFT_RESTS = [8, 10, 10, 10, 11, 12, 13, 14]
const DAYS_OFF = [24, 34, 36, 48, 72]
/** How often the driver drives in the other country, in percent. */
const TRIPS = [0, 0, 10, 40]
/** For how many days the carrier exempts the driver. */
const EXEMPT_DAYS = [0, 0, 0, 1, 1, 2]
const FIRST_PARTS = [2, 2.5, 3, 3, 4, 5, 7, 7, 7.5, 8]

/** A random log. The driver mostly drives as long as the law allows, and now and then a minute longer. */
export function fortnight(random: Random, law: Law): Log {
  const end = (DAYS_BEFORE + DAYS) * DAY
  const splits = random.oneOf([5, 40, 80])
  const rests = random.chance(30) ? SHIFT_RESTS : [...SHIFT_RESTS, ...DAYS_OFF]
  const trips = random.oneOf(TRIPS)
  const exemptFrom = (DAYS_BEFORE + random.below(DAYS - 3)) * DAY + random.oneOf([0, 7, 14]) * HOUR
  const exemption = {
    from: exemptFrom,
    until: exemptFrom + random.oneOf(EXEMPT_DAYS) * DAY - 60 * random.below(20),
  }
  let firstPart = 0
  let log = OFF.repeat(DAYS_BEFORE * DAY + quarters(random, 0, 20))
  while (log.length < end) {
    const isPart = random.chance(splits)
    firstPart = !isPart ? 0 : firstPart ? counterpart(random, firstPart, law) : random.oneOf(FIRST_PARTS)
    const wanted = isPart
      ? partOfSplit(random, firstPart)
      : random.oneOf([OFF, SLEEP]).repeat(nearly(random, random.oneOf(rests)))
    const rest = inBerth(wanted, law)
    log += shift(log, rest, trips, exemption, random, law) + rest
  }
  return log.slice(0, end)
}

/** Two drivers take turns every four hours, too. */
const counterpart = (random: Random, hours: number, law: Law) =>
  law === CANADIAN_TEAM && hours >= 4 && random.chance(60) ? 4 : 10 - hours

type Exemption = { from: number; until: number }

/** A shift of random length before this `rest`. The rest is known, as a sleep that is to come can make a late drive lawful. */
function shift(before: Log, rest: Log, trips: number, exemption: Exemption, random: Random, law: Law): Log {
  let log = before + ON.repeat(quarters(random, 0, 1))
  for (let pieces = 1 + random.below(4); pieces > 0; pieces--) {
    if (random.chance(trips)) log += ABROAD.repeat(quarters(random, 1, 12))
    log += driving(log, rest, exemption, random, law)
    if (pieces > 1 || random.chance(20)) log += inBerth(pause(random, law), law)
  }
  return log.slice(before.length)
}

const inBerth = (rest: Log, { hasNoBerth }: Law) => (hasNoBerth ? rest.replaceAll(SLEEP, OFF) : rest)

const quarters = (random: Random, least: number, most: number) =>
  least * HOUR + 15 * random.below((most - least) * 4 + 1)

function driving(log: Log, rest: Log, { from, until }: Exemption, random: Random, law: Law): Log {
  const wanted = random.chance(20) ? 12 * HOUR : quarters(random, 1, 6)
  if (from <= log.length && log.length < until) return EXEMPT.repeat(Math.min(2 * wanted, until - log.length))
  const lawful = random.chance(2)
    ? wanted
    : lawfulDriving(log, rest, law, wanted) + (random.chance(3) ? 1 : 0)
  return DRIVE.repeat(log.length < from ? Math.min(lawful, from - log.length) : lawful)
}

function pause(random: Random, law: Law): Log {
  if (law === US_WELL && random.chance(40)) return WAIT.repeat(quarters(random, 0, 5))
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
