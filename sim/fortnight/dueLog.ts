// What a driver's log should tell, reckoned from the diary alone.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../src/records/log/elogRow.ts'
import { YARD } from '../carrier/places.ts'
import { metersApart } from '../rounds/roads.ts'
import { type Diary, type Drive, drivesOf, markAt } from './diary.ts'
import { limit } from './limits.ts'
import type { Person, World } from './world.ts'

export const isOfTeam = ({ driver }: Person) => driver.coDriver !== 0

/** Where the carrier lists neither devices nor VINs, and has given him no truck, he drives in none by his log until he names one. */
export const hasNoTruck = ({ carrier }: World, { driver }: Person) =>
  driver.truck === 0 && carrier.holdings.assets.every(({ FI, VIN }) => !FI && !VIN)

export const HEARD_WITHIN = limit('who drives', 2 * MINUTE)

export type Span = { from: number; to: number }

export const shared = (one: Span, other: Span) =>
  Math.max(0, Math.min(one.to, other.to) - Math.max(one.from, other.from))

/** A duty lasts until the next one begins, which it does between two instants. */
export type Due = { duty: Duty; begins: [earliest: number, latest: number]; or?: Duty }

export const MAY_BE_OFF = limit('precision', {
  ms: 2 * MINUTE,
  miles: 2,
})
const SEEN_BY_TURNS_WITHIN = limit('power saving', 3 * MINUTE)
const DRIVES_ON = limit('precision', 6 * MINUTE)

const drivesOnFor = ({ from, to }: Drive, saidAt: number) =>
  Math.max(from - saidAt, to - Math.max(from, saidAt))

const FORGOTTEN_AFTER = limit('Off Duty at full speed', 10 * MINUTE)

const isForgotten = (drive: Drive, saidAt: number) => drivesOnFor(drive, saidAt) > FORGOTTEN_AFTER

const rests = (duty: Duty) => duty === OFF_DUTY || duty === SLEEPER

const LEAVES_OFF_DUTY = limit('detect driving Off Duty', ['OBD-II', 'J1939'])

export const FORGETS = limit('short unheard drive', ['none', 'OBD-II', 'J1939'])

/** No question is needed for who had told his phone that he works. */
const isAskedIfDrove = limit(
  'drive in a rest',
  ({ make, diary }: World, { name }: Person, { from }: Drive) =>
    make === 'none' ||
    !rests(diary.words.findLast(({ who, at }) => who === name && at <= from)?.duty ?? OFF_DUTY) ||
    diary.questions.some(({ who, title, at }) => who === name && title === 'DID YOU DRIVE?' && at > from),
)

/** None of his phones listened. */
export const isSleptThrough = ({ silences }: Diary, name: string, drive: Drive) =>
  silences.some(({ who, from, to }) => who === name && from <= drive.from && drive.to <= to)

/** A phone that only slept lets work go on for a day. */
const isNight = limit(
  'long absence',
  ({ from, to, hasEnded }: Diary['silences'][0]) => to - from >= (hasEnded ? 8 : 24) * HOUR,
)

type Turn = { at: number } & ({ says: Duty; from?: number } | { drive: Drive; isOver: boolean })

/** The last metres in the yard are a yard move already. */
const ROLLS_IN = 10 * SECOND
/** So far from the listed place of their yard, trucks and the drivers' cars may stand. */
export const AT_YARD_METERS = 300

/** What a phone sleeps through, it sees when it wakes. */
export const seenAt = limit(
  'unheard drive',
  ({ silences }: Diary, name: string, at: number) =>
    silences.find(({ who, from, to }) => who === name && from <= at && at < to)?.to ?? at,
)

/** When the device of that truck was heard again, if it was silent then. */
const heardAgainAt = limit(
  'detect driving Off Duty',
  ({ mute }: Diary, vehicle: string, at: number) =>
    mute.find((one) => one.vehicle === vehicle && one.from <= at && at < one.to)?.to ?? at,
)

/** What began while his phone slept may stand where that fell asleep, or where it woke. */
export const seenAround = limit(
  'unheard drive',
  ({ silences }: Diary, name: string, at: number): number[] => {
    const slept = silences.find(({ who, from, to }) => who === name && from <= at && at < to)
    return slept ? [at, slept.from, Math.min(slept.to, Date.now())] : [at]
  },
)

/** From when on he works by that day's route. */
export function workday({ days }: Person, day: number): Span {
  const next = [...days].find(([other]) => other > day)
  return days.has(day)
    ? { from: days.get(day)!, to: next?.[1] ?? Infinity }
    : { from: day, to: dayDelta(day, 1) }
}

/** When he was in a yard of his route. */
export function yardStays({ carrier, diary }: World, person: Person): Span[] {
  const { name, driver } = person
  const yards = (carrier.holdings.routes[driver.id] ?? []).filter(
    ({ JobLocationBased }) => JobLocationBased === YARD,
  )
  const rides = diary.drives
    .filter(({ riders }) => riders.includes(name))
    .toSorted((one, other) => one.from - other.from)
  const halts = rides.map(({ to, spot }, place) => ({
    spot,
    from: to,
    to: rides[place + 1]?.from ?? Infinity,
  }))
  return yards.flatMap(({ routeDay, JobLat: lat, JobLon: lon }) => {
    const day = workday(person, routeDay)
    return halts
      .filter(({ spot }) => metersApart(spot, { lat, lon }) < AT_YARD_METERS)
      .map(({ from, to }) => ({ from: Math.max(from, day.from), to: Math.min(to, day.to) }))
      .filter(({ from, to }) => from < to)
  })
}

/** While his phone hears nothing of a drive that it knows, the log may have him drive on, or at work. */
const partsUnheard = limit('unheard drive', ({ silences }: Diary, name: string, drive: Drive): Drive[] =>
  silences
    .filter((silence) => silence.who === name && shared(silence, drive) > 0)
    .map((silence) => partOf(drive, silence)),
)

export function partOf<One extends Drive>(drive: One, span: Span): One {
  const [from, to] = [Math.max(span.from, drive.from), Math.min(span.to, drive.to)]
  return { ...drive, from, to, miles: [markAt(drive, from).miles, markAt(drive, to).miles] }
}

/** The other one's phone told the carrier nothing as it set off. */
const drivenByLog = limit('who drives', (diary: Diary, name: string): Drive[] =>
  [...new Set(diary.drives.map(({ who }) => who))]
    .filter((other) => other !== name)
    .flatMap((other) =>
      drivesOf(diary, other).flatMap((drive) =>
        partsUnheard(diary, other, drive).filter(({ from }) => from === drive.from),
      ),
    )
    .filter(({ riders, from }) => {
      const said = diary.words.findLast(({ who, at }) => who === name && at <= from)
      return riders.includes(name) && said?.duty === ON_DUTY
    }),
)

/**
 * `unclaimed`: what he drove while he rested by his own word, or his phone heard nothing. `unheard`: those parts of the claimed drives of which it
 * heard nothing.
 */
export function dueLog(world: World, person: Person) {
  const { diary, make } = world
  const who = person.name
  const stays = yardStays(world, person)
  const dues: Due[] = [{ duty: OFF_DUTY, begins: [0, 0] }]
  const [claimed, unclaimed, unheard]: Drive[][] = [[], [], []]
  let [word, saidAt]: [Duty, number] = [OFF_DUTY, 0]
  const begin = (duty: Duty, earliest: number, latest: number, or?: Duty) => {
    // A duty that would only have begun later doesn't begin any more. What he has said in the same minute stands.
    while (dues.at(-1)!.begins[0] >= earliest && dues.at(-1)!.begins[1] > earliest) dues.pop()
    dues.push({ duty, begins: [earliest, latest], or })
  }
  /** Then he drives by his word, though his phone hears nothing of it. */
  const hasTapped = ({ from }: Drive) => {
    const said = diary.words.findLast((one) => one.who === who && one.at <= from)
    return (
      said?.duty === DRIVING && drivesOf(diary, who).every((one) => one.from >= from || one.to <= said.at)
    )
  }
  const isUnheard = (drive: Drive) => !hasTapped(drive) && isSleptThrough(diary, who, drive)
  /** His truck ends that duty once it moves. */
  const endsInDriving = (duty: Duty) =>
    !rests(duty) || (duty === OFF_DUTY && LEAVES_OFF_DUTY.includes(make) && !isOfTeam(person))
  const isPrivate = (drive: Drive) =>
    diary.privately.some((span) => span.who === who && shared(span, drive) > 0)
  const heard = [...drivesOf(diary, who), ...drivenByLog(diary, who)].filter(
    (drive) =>
      !isPrivate(drive) &&
      !(FORGETS.includes(make) && isUnheard(drive) && isAskedIfDrove(world, person, drive)),
  )
  const turns: Turn[] = [
    ...diary.words.filter((one) => one.who === who).map(({ at, duty, from }) => ({ at, says: duty, from })),
    ...heard.flatMap((drive) => [
      { at: drive.from, drive, isOver: false },
      { at: drive.to, drive, isOver: true },
    ]),
  ]
  const nights = diary.silences.filter((one) => one.who === who && isNight(one))
  const inOrder = turns.toSorted((one, other) => one.at - other.at)
  for (const [place, turn] of inOrder.entries()) {
    const minute = roundLastMin(turn.at)
    if ('says' in turn) {
      const from = turn.from ?? minute
      const drive = claimed.findLast(({ to }) => turn.at < to)
      const before = [...claimed, ...unclaimed].toSorted((one, other) => one.from - other.from).at(-1)
      // What he has tapped on the way doesn't begin anew.
      const isRepeated = turn.says === word && before && before.from < saidAt && saidAt < before.to
      if (!isRepeated && !(drive && isForgotten(drive, turn.at))) {
        ;[word, saidAt] = [turn.says, turn.at]
        // On the way, it counts once the truck stands.
        begin(word, from, drive ? drive.to + MAY_BE_OFF.ms : from)
        const next = inOrder[place + 1]
        const setsOff = next && !('says' in next) && next.at - turn.at < DRIVES_ON
        if (word === DRIVING && !drive && !setsOff) begin(ON_DUTY, from + 1, from + DRIVES_ON + MAY_BE_OFF.ms)
        const unsaid = endsInDriving(word) ? unclaimed.findLast(({ to }) => turn.at < to) : undefined
        // Who slept by his log, and says something else at the wheel, drives from then on.
        if (unsaid) {
          begin(DRIVING, from, from + MAY_BE_OFF.ms)
          begin(word, Math.max(from + 1, roundLastMin(unsaid.to)), unsaid.to + MAY_BE_OFF.ms)
        }
      }
    } else if (!turn.isOver) {
      // Of who rests, only the engine can tell that he drives.
      const heardAt = rests(word) ? heardAgainAt(diary, turn.drive.vehicle, turn.at) : turn.at
      const isHis = endsInDriving(word) && !isUnheard(turn.drive) && heardAt < turn.drive.to
      const savesPower = diary.savings.some(
        ({ who: name, from, to }) => name === who && from <= turn.at && turn.at < to,
      )
      const seen = Math.max(minute, roundLastMin(seenAt(diary, who, heardAt)))
      if (isHis) begin(DRIVING, minute, seen + (savesPower ? SEEN_BY_TURNS_WITHIN : MAY_BE_OFF.ms))
      for (const part of isHis ? partsUnheard(diary, who, turn.drive) : []) {
        unheard.push(part)
        // If he is heard again only shortly before the halt, no driving begins.
        const goesOn = turn.drive.to - part.to > MAY_BE_OFF.ms
        const end = goesOn ? roundLastMin(part.to) : turn.drive.to + DRIVES_ON
        const isKnown = part.from > turn.at || hasTapped(turn.drive)
        if (isKnown) begin(ON_DUTY, roundLastMin(part.from), end + MAY_BE_OFF.ms)
        if (isKnown && goesOn) begin(DRIVING, end, end + MAY_BE_OFF.ms)
      }
      if (isHis && heardAt > turn.at) unheard.push(partOf(turn.drive, { from: turn.at, to: heardAt }))
      const drives = isHis ? claimed : unclaimed
      drives.push(turn.drive)
    } else if (!unclaimed.includes(turn.drive) && saidAt <= turn.drive.from) {
      const isYard = stays.some(({ from }) => from === turn.at)
      const earliest = isYard ? roundLastMin(turn.at - ROLLS_IN) : minute
      // He only pulls up into his place.
      const restsOn = rests(word) && !isForgotten(turn.drive, saidAt)
      const end = turn.at + (isYard || restsOn ? 0 : DRIVES_ON)
      const next = restsOn ? word : ON_DUTY
      // A device that is asked for the speed now and then may miss a way of some metres: then his rest goes on.
      const isMissed = !restsOn && turn.drive.to - turn.drive.from < MAY_BE_OFF.ms
      const isUnsure = isMissed || Math.abs(drivesOnFor(turn.drive, saidAt) - FORGOTTEN_AFTER) < MAY_BE_OFF.ms
      const or = rests(word) && isUnsure ? (restsOn ? ON_DUTY : word) : undefined
      begin(next, Math.max(earliest, roundLastMin(turn.drive.from) + 1), end + MAY_BE_OFF.ms, or)
    }
    const next = inOrder[place + 1]?.at ?? Infinity
    const night = nights.find(({ from }) => turn.at <= from && from < next)
    // An app notes twice a minute that it is awake.
    const since = night && roundLastMin(night.from)
    if (since && !rests(dues.at(-1)!.duty)) begin(OFF_DUTY, since, since + MINUTE)
  }
  for (const { who: name, duty, from, to } of diary.corrections) {
    if (name !== who) continue
    const begunBy = (at: number) => dues.filter(({ begins: [earliest] }) => earliest <= at)
    const [before, until] = [begunBy(from).length, begunBy(to)]
    // What he may have done at its end goes on.
    const after = until
      .filter((_, place) => place === until.length - 1 || dues[place + 1].begins[1] > to)
      .map((due) => ({ ...due, begins: [to, Math.max(to, due.begins[1])] }) as Due)
    dues.splice(before, until.length - before, { duty, begins: [from, from] }, ...after)
  }
  /** He has taken it over since. */
  const isHis = (drive: Drive) =>
    diary.corrections.some((one) => one.who === who && one.duty === DRIVING && shared(one, drive) > 0)
  return {
    dues,
    claimed: [...claimed, ...unclaimed.filter(isHis)].toSorted((one, other) => one.from - other.from),
    unclaimed: unclaimed.filter((drive) => !isHis(drive)),
    unheard,
  }
}

/** The duties that the log may tell in that minute. */
export const mayTell = (dues: Due[], minute: number): Duty[] =>
  dues
    .filter(({ begins: [earliest] }, place) => {
      const [, end] = dues[place + 1]?.begins ?? [0, Infinity]
      return earliest <= minute && minute < end
    })
    .flatMap(({ duty, or = duty }) => (or === duty ? duty : [duty, or]))
