// Short random histories in the words of `steps.ts`: days with two or three tablets, with corrections and an office.
import { type Random, randomFrom } from '../random.ts'

const DAY = 24 * 60
const DAYS = ['', ' next day', ' the day after', ' three days later']
/** In minutes: by 6:05 the driver has signed in. */
const FIRST = 6 * 60 + 5
const PHONES = ['A', 'B', 'C']
const DUTIES = ['on duty', 'off duty', 'sleeper'] as const

type Telling = {
  random: Random
  /** In minutes since the first midnight. */
  now: number
  inHand: string
  /** The phones that were left without a network. */
  cutOff: Set<string>
}

/** Returns the steps of a happening, or none if it can't happen now. */
type Happening = (telling: Telling) => string[]

const clock = (time: number) => `${Math.floor((time % DAY) / 60)}:${String(time % 60).padStart(2, '0')}`

function takes(telling: Telling): string[] {
  const { random, inHand, cutOff } = telling
  telling.inHand = random.oneOf(PHONES.slice(0, random.chance(20) ? 3 : 2).filter((name) => name !== inHand))
  cutOff.delete(telling.inHand)
  telling.now += 3
  return [`takes ${telling.inHand}`]
}

function goesOnWithOld(telling: Telling): string[] {
  const { random, inHand, cutOff } = telling
  const old = [...cutOff].filter((name) => name !== inHand)
  if (old.length === 0) return []
  telling.inHand = random.oneOf(old)
  return [`goes on with ${telling.inHand}`, random.oneOf(DUTIES)]
}

function losesNetwork({ inHand, cutOff }: Telling): string[] {
  if (cutOff.has(inHand)) return []
  cutOff.add(inHand)
  return ['no network']
}

function sendsAll(telling: Telling): string[] {
  telling.cutOff.delete(telling.inHand)
  telling.now += 3
  return ['all is sent']
}

function runsEmpty(telling: Telling): string[] {
  telling.cutOff.delete(telling.inHand)
  return ['his battery dies', ...timePasses(telling, 5 + telling.random.below(200)), ...takes(telling)]
}

function drives(telling: Telling): string[] {
  const minutes = 5 + telling.random.below(20)
  telling.now += minutes + 1
  return [`drives ${minutes} minutes`]
}

function timePasses(telling: Telling, minutes: number): string[] {
  telling.now += minutes
  return [clock(telling.now) + DAYS[Math.floor(telling.now / DAY)]]
}

/** A step about a time gone by, as "today 9:10-10:25". */
const ofPast =
  (say: (day: string, from: string, until: string, random: Random) => string): Happening =>
  ({ random, now }) => {
    const today = now - (now % DAY)
    const isYesterday = today > 0 && random.chance(50)
    const [first, end] = isYesterday ? [Math.max(today - DAY, FIRST), today] : [Math.max(today, FIRST), now]
    if (end - first < 60) return []
    const from = first + random.below(end - first - 30)
    const until = Math.min(from + 10 + random.below(120), end - 2)
    return [say(isYesterday ? 'yesterday' : 'today', clock(from), clock(until), random)]
  }

const HAPPENINGS: [Happening, number][] = [
  [({ random }) => [random.oneOf(DUTIES)], 8],
  [drives, 3],
  [takes, 7],
  [goesOnWithOld, 2],
  [losesNetwork, 5],
  [sendsAll, 4],
  [runsEmpty, 1],
  [({ now }) => (now > DAY ? ['signs yesterday'] : []), 3],
  [ofPast((day, from, until, random) => `enters ${random.oneOf(DUTIES)} for ${day} ${from}-${until}`), 3],
  [ofPast((day, from) => `enters the odometer of ${day} ${from}`), 1],
  [ofPast((day, from) => `the office notes something on what he did ${day} at ${from}`), 2],
]
const LOTS = HAPPENINGS.flatMap(([happening, times]) => Array<Happening>(times).fill(happening))

export function anyHistory(seed: number): string[] {
  const random = randomFrom(seed)
  const telling: Telling = { random, now: FIRST, inHand: 'A', cutOff: new Set() }
  const steps = ['takes A']
  for (let left = 4 + random.below(9); left > 0; left--) {
    const minutes = random.chance(25) ? 300 + random.below(700) : 3 + random.below(240)
    if (telling.now + minutes > DAYS.length * DAY - 300) break
    if (random.chance(65)) steps.push(...timePasses(telling, minutes))
    steps.push(...random.oneOf(LOTS)(telling))
    telling.now++
  }
  return steps
}

/** Leaves out all steps that `breaks` doesn't need: first half of them at a time, in the end one by one. */
export async function shortest(
  steps: string[],
  breaks: (steps: string[]) => Promise<boolean>,
): Promise<string[]> {
  let left = steps
  for (let size = Math.ceil(steps.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = left.length - size; from >= 1; from -= size) {
      const less = left.toSpliced(from, size)
      if (await breaks(less)) left = less
    }
  }
  return left
}
