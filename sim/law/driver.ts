import type { Random } from '../random.ts'
import type { Law } from './finding.ts'
import { DAY, type Duty, HOUR, type Log, lasting, midnightBefore } from './log.ts'

/** Before his first day a driver was off duty for so long. */
export const DAYS_BEFORE = 14
const DAYS = 15

const hours = (random: Random, least: number, most: number) =>
  least * HOUR + 15 * random.below((most - least) * 4 + 1)

/** A driver who mostly keeps to the law, often to its last minute, and now and then by one too little. */
export function fortnight(random: Random, law: Law): Log {
  const log = lasting('off', DAYS_BEFORE * DAY)
  const end = (DAYS_BEFORE + DAYS) * DAY
  const add = (duty: Duty, minutes: number) => log.push(...lasting(duty, minutes))
  const split = random.chance(50) ? 60 : 10
  add('off', hours(random, 0, 20))
  while (log.length < end) {
    add('on', random.below(5) * 15)
    for (let pieces = 1 + random.below(4); pieces > 0; pieces--) {
      drive(log, random, law)
      pause(random, add)
    }
    if (random.chance(split)) add('sleep', shortRest(random))
    else add(random.oneOf(['off', 'sleep']), wholeRest(random))
  }
  return log.slice(0, end)
}

function drive(log: Log, random: Random, law: Law): void {
  const wanted = random.chance(20) ? 12 * HOUR : hours(random, 1, 6)
  const mayDrive = random.chance(3) ? wanted : lawfulDriving(log, law, wanted)
  log.push(...lasting('drive', mayDrive + (random.chance(4) ? 1 : 0)))
}

function pause(random: Random, add: (duty: Duty, minutes: number) => void): void {
  const duty = random.oneOf<Duty>(['off', 'on', 'on', 'sleep'])
  const minutes = random.oneOf([15, 29, 30, 30, 45, 60, 120, 180, 179, 240])
  add(duty, duty === 'on' ? Math.min(minutes, 120) : minutes)
  if (random.chance(20)) add('on', hours(random, 0, 3))
}

const nearly = (random: Random, minutes: number) => minutes + random.oneOf([0, 0, 0, 0, 15, 60, 1, -1])

const shortRest = (random: Random) =>
  nearly(random, HOUR * random.oneOf([2, 3, 4, 4, 5, 5, 6, 7, 7, 7, 7.5, 8, 8]))

const wholeRest = (random: Random) =>
  nearly(random, HOUR * random.oneOf([8, 10, 10, 10, 11, 12, 13, 14, 24, 34, 36, 48, 72]))

/** As long as he wants, or until the law would find something. */
export function lawfulDriving(log: Log, law: Law, wanted: number): number {
  let [lawful, unlawful] = [0, wanted + 1]
  let next = wanted
  while (unlawful - lawful > 1) {
    if (isLawful(log, law, next)) lawful = next
    else unlawful = next
    next = Math.floor((lawful + unlawful) / 2)
  }
  return lawful
}

/** Who drives on for so long, and then goes off duty, does nothing wrong by it. */
export const isLawful = (log: Log, law: Law, minutes: number) =>
  judged([...log, ...lasting('drive', minutes)], law, midnightBefore(log.length)).every(
    ({ kind, until }) => kind !== 'off duty' && until < log.length,
  )

/** Nobody is taken to sleep in the berth who hasn't done so yet: behind its end the log goes on off duty. */
export const judged = (log: Log, law: Law, midnight: number) =>
  law([...log, ...lasting('off', 2 * DAY)], midnight)
