// The driver's log at the carrier, against the one that his days should have given.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, roundLastMin } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import {
  CERTIFIED,
  DRIVING,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  US_VIOLATION,
  YARD_MOVE,
} from '../../src/records/log/elogRow.ts'
import type { LogRow } from '../carrier/logRow.ts'
import { nearestArea } from '../carrier/map/towns.ts'
import { gaugeDifferences } from '../law/gauges.ts'
import { findings } from '../law/judge.ts'
import { kindOf } from '../law/kinds.ts'
import { DRIVE, type Log, midnightBefore, OFF, ON, SLEEP } from '../law/log.ts'
import { US_SEVENTY } from '../law/us.ts'
import { metersApart, type Spot } from '../rounds/roads.ts'
import { isDuty } from '../weeks/audit.ts'
import { timeText } from '../weeks/week.ts'
import type { Case } from './case.ts'
import { type Correction, type Diary, type Drive, dutiesText, markAt, sumOf } from './diary.ts'
import {
  HEARD_WITHIN,
  hasNoTruck,
  isOfTeam,
  MAY_BE_OFF,
  mayTell,
  type Span,
  seenAround,
  seenAt,
  shared,
  yardStays,
} from './dueLog.ts'
import { limit } from './limits.ts'
import { PLACES } from './places.ts'
import { answersOf, isOfNewPhone } from './questions.ts'
import { dayText, NAMES, wrongOf } from './readers.ts'
import type { Person, World } from './world.ts'

const clock = (at: number) => formatDate(at, 'HH:mm')
const minutes = (ms: number) => Math.round(ms / MINUTE)

export const holes = ({ duties }: Case): string[] =>
  duties.slice(1).flatMap(({ from }, before) => {
    const { to } = duties[before]
    return to === from
      ? []
      : [`${timeText(to)} has ${from > to ? 'a hole' : 'an overlap'} until ${clock(from)}`]
  })

const asksAgain = limit('signed twice', ({ isOutdated }: Diary['certified'][0]) => isOutdated)

/** A day that he has certified still tells what he signed. */
export const changedDays = ({ readings, world, person }: Case): string[] => {
  const own = world.diary.certified.filter(({ who }) => who === person.name)
  return readings.flatMap(({ day, rows }) => {
    const signed = own.findLast((one) => one.day === day)
    if (!rows || !signed) return []
    const isSigned = rows.some(({ status }) => status === CERTIFIED)
    const told = dutiesText(rows.filter(isDuty))
    return (isSigned && told === signed.rows) || (!isSigned && asksAgain(signed))
      ? []
      : [`${dayText(day)} he has ${isSigned ? '' : 'no longer '}certified ${signed.rows}, not ${told}`]
  })
}

/** His next phone doesn't know what he does until he has told it. */
const isUntold = limit('precision', ({ diary }: World, { name }: Person, minute: number) =>
  diary.handovers.some(
    ({ who, from, to }) =>
      who === name && roundLastMin(from) <= minute && minute < Math.min(to, from + MAY_BE_OFF.ms),
  ),
)

/** Each minute tells what he did. */
export function wrongDuties(read: Case): string[] {
  const { duties, dues, claimed, since, world, person } = read
  const answers = answersOf(read)
  const wrong: (Span & { text: string })[] = []
  for (const { duty, from, to } of duties) {
    for (let minute = Math.max(from, roundLastMin(since)); minute < to; minute += MINUTE) {
      const due = mayTell(dues, minute)
      const isSaid = answers.some((said) => said.duty === duty && said.from <= minute && minute < said.to)
      // Driving keeps the minute in which he taps something else.
      const isDriven =
        duty === DRIVING && claimed.some((drive) => shared(drive, { from: minute, to: minute + MINUTE }) > 0)
      const isColleagues =
        duty === DRIVING &&
        due.includes(ON_DUTY) &&
        world.diary.drives.some(
          ({ who, riders, from }) =>
            who !== person.name &&
            riders.includes(person.name) &&
            from <= minute + MINUTE &&
            minute < from + HEARD_WITHIN,
        )
      if (due.includes(duty) || isSaid || isDriven || isColleagues) continue
      if (duty !== DRIVING && isUntold(world, person, minute)) continue
      const text = `${NAMES[duty]}, not ${due.map((one) => NAMES[one]).join(' or ')}`
      const last = wrong.at(-1)
      if (last?.to === minute && last.text === text) last.to += MINUTE
      else wrong.push({ from: minute, to: minute + MINUTE, text })
    }
  }
  return wrong.map(({ from, to, text }) => `${timeText(from)} to ${clock(to)} is ${text}`)
}

const MAY_SIT_ANYWHERE = limit('ride off duty', 'none')

const isUnheard = limit('truck moves while he rests', ({ diary }: World, drive: Drive) =>
  diary.mute.some((mute) => mute.vehicle === drive.vehicle && shared(mute, drive) > 0),
)

/** And within the quarter of an hour in which its list is made anew. */
const isListedLater = limit(
  'truck moves while he rests',
  (person: Person, { to }: Drive) => isOfTeam(person) && Date.now() - to < 75 * MINUTE,
)

const isOnLastPhone = limit(
  'truck moves while he rests',
  ({ make }: World, { phoneSince = 0 }: Person, { from }: Drive) =>
    ['OBD-II', 'J1939'].includes(make) && from < phoneSince,
)

const isTooShort = limit('truck moves while he rests', ({ from, to }: Drive) => to - from < 4.25 * MINUTE)

const STAYS_ON_DUTY = limit('short unheard drive', ({ diary }: World, { name }: Person, part: Drive) =>
  diary.silences.some(
    ({ who, from, to }) => who === name && from < part.from && part.to <= to && to - from < 6 * MINUTE,
  ),
)

/**
 * What he drove while he rested by his own word is listed, or he is asked. What is listed isn't in his log: what he drove then was another truck.
 */
export function unclaimedDriving(read: Case): string[] {
  const { unclaimed, unheard, duties, listed, world, person } = read
  const driven = duties.filter(({ duty }) => duty === DRIVING)
  const answers = answersOf(read)
  const listable = unclaimed.filter((drive) => !isTooShort(drive))
  const unseen = unheard.filter((part) => !STAYS_ON_DUTY(world, person, part))
  const lacking = (world.make === MAY_SIT_ANYWHERE ? [] : [...listable, ...unseen]).flatMap((drive) => {
    if (isUnheard(world, drive) || isListedLater(person, drive) || isOnLastPhone(world, person, drive))
      return []
    const known = [...driven, ...listed, ...answers].toSorted((one, other) => one.from - other.from)
    // Each end of it may be so far off.
    const lacks = Math.max(
      ...[...known.map(({ from }) => from), drive.to].map(
        (until, place) =>
          Math.min(until, drive.to) - Math.max(drive.from, ...known.slice(0, place).map(({ to }) => to)),
      ),
    )
    return lacks <= MAY_BE_OFF.ms
      ? []
      : [`${timeText(drive.from)} lacks ${minutes(lacks)} minutes of driving ${drive.vehicle}`]
  })
  const needless = listed.filter(
    (span) =>
      driven.some((drive) => [0, drive.row.ASSETID].includes(span.truck) && shared(drive, span) > MINUTE) ||
      !world.diary.drives.some((drive) => drive.vehicle.startsWith('Truck') && shared(drive, span) > 0),
  )
  return [
    ...lacking,
    ...needless.map(({ from, to }) => `${timeText(from)} to ${clock(to)} is listed without a reason`),
  ]
}

const isCorrected = limit(
  'yard move',
  ({ diary: { corrections } }: World, { name }: Person, { from }: Span) =>
    corrections.some((one) => one.who === name && [one.from, one.to].includes(from)),
)

/** In the yards of his route, his work is a yard move. He chooses personal conveyance himself. */
export function specialMoves({ others, duties, since, world, person }: Case): string[] {
  const isMove = ({ DUTYSTATUS }: LogRow) => [YARD_MOVE, PERSONAL_CONVEYANCE].includes(DUTYSTATUS)
  const told = others
    .filter((row) => row.STARTTIME >= since && isMove(row))
    .map(({ STARTTIME: from, ENDTIME: to, DUTYSTATUS }) => ({ from, to, isYard: DUTYSTATUS === YARD_MOVE }))
  const entered = world.diary.additions.filter(
    ({ who, what }) => who === person.name && what === 'a yard move',
  )
  const stays = yardStays(world, person)
  const beside = (span: Span, others: Span[]) =>
    span.to - span.from - sumOf(others.map((other) => shared(other, span)))
  const own = world.diary.privately.filter(({ who }) => who === person.name)
  const needless = told.filter(
    (move) => beside(move, move.isYard ? [...stays, ...entered] : own) > MAY_BE_OFF.ms,
  )
  const untold = own.filter(
    (span) =>
      beside(
        span,
        told.filter(({ isYard }) => !isYard),
      ) > MAY_BE_OFF.ms,
  )
  const work = duties.filter(
    (span) => span.duty === ON_DUTY && span.from >= since && !isCorrected(world, person, span),
  )
  const missing = stays
    .flatMap((stay) =>
      work.map(({ from, to }) => ({
        from: seenAt(world.diary, person.name, Math.max(from, stay.from)),
        to: Math.min(to, stay.to),
      })),
    )
    .filter((span) => span.from < span.to && beside(span, told) > MAY_BE_OFF.ms)
  return [
    ...needless.map(
      ({ from, to }) => `${timeText(from)} to ${clock(to)} is a special move that he didn't make`,
    ),
    ...missing.map(({ from, to }) => `${timeText(from)} to ${clock(to)} lacks its yard move`),
    ...untold.map(({ from }) => `${timeText(from)} lacks personal conveyance`),
  ]
}

const NEAR_METERS = limit('precision', 305)
const KILLED_METERS = limit('killed page', 805)
const UNDER_WAY_METERS = limit('precision', 3500)

const isEnteredElsewhere = limit(
  'place of an entry',
  ({ diary }: World, { name }: Person, { from, at = from, byOffice }: Correction, isDayOff: boolean) =>
    isDayOff ||
    (!byOffice &&
      (from < Number(diary.words.find(({ who }) => who === name)?.at) ||
        diary.handovers.some((phone) => phone.who === name && from < phone.from && phone.from < at) ||
        diary.silences.some((one) => one.who === name && one.hasEnded && one.from <= from && from < one.to))),
)

/** The places that this duty may have, too: those of a rest that goes on, and behind what he has entered in its midst, those of that. */
function placedLike(read: Case, place: number): Spot[] {
  const { duties, world, person } = read
  const spotOf = ({ LAT, LON }: LogRow): Spot => ({ lat: Number(LAT), lon: Number(LON) })
  const { duty, from } = duties[place]
  const entered = world.diary.corrections.filter(({ who }) => who === person.name)
  const [last, before] = duties.slice(0, place).reverse()
  const isDayOff = last?.from === dayDelta(from, 0) && last.duty === before?.duty
  const isEntered = entered.some(
    (one) => one.from === from && isEnteredElsewhere(world, person, one, isDayOff),
  )
  if (isEntered || isOfNewPhone(read, from)) return [spotOf(last.row), ...wayBefore(world, person, from)]
  const entry = entered.find(({ to }) => to === from)
  const likeEntry = entry && place > 0 ? placedLike(read, place - 1) : []
  if (duty === DRIVING || duty === ON_DUTY) return likeEntry
  const earlier = duties.filter(({ to }) => to <= (entry?.from ?? from))
  const rest = earlier.slice(earlier.findLastIndex((row) => row.duty !== duty) + 1)
  return [...likeEntry, ...rest.map(({ row }) => spotOf(row))]
}

/** Where he was every ten seconds of his last ride. */
function wayBefore({ diary }: World, { name }: Person, at: number): Spot[] {
  const ride = diary.drives.findLast(({ riders, from }) => riders.includes(name) && from <= at)
  if (!ride) return []
  const steps = Math.ceil((Math.min(ride.to, at) - ride.from) / (10 * SECOND))
  return Array.from({ length: steps }, (_, step) => markAt(ride, ride.from + step * 10 * SECOND).spot)
}

/** Each duty began where he was then, and each drive in the truck that he drove. */
export function placesAndTrucks(read: Case): string[] {
  const { duties, since, world, person } = read
  const { diary, vehicles } = world
  const own = diary.drives.filter(({ riders }) => riders.includes(person.name))
  return (
    duties
      // A duty that goes on at midnight still has the place where it began.
      .filter(({ from }) => from >= since && from !== dayDelta(from, 0))
      .flatMap((one) => {
        const { duty, from, to, row } = one
        const what = `${timeText(from)} ${NAMES[duty]}`
        const [driven] = own.toSorted((one, other) => shared(other, { from, to }) - shared(one, { from, to }))
        const truck = vehicles.find(({ id }) => id === row.ASSETID)?.name
        const told = { lat: Number(row.LAT), lon: Number(row.LON) }
        const next = own.findLast((drive) => drive.from <= from + MINUTE)
        const isUnderWay = next !== undefined && next.to > from - MINUTE
        const like = placedLike(read, duties.indexOf(one))
        const isLike = like.some((spot) => metersApart(spot, told) < NEAR_METERS)
        const seen = isUnderWay ? seenAround(diary, person.name, from) : [from]
        const spotAt = (at: number) => {
          const ride = own.findLast((drive) => drive.from <= at + MINUTE)
          return ride ? markAt(ride, at).spot : PLACES.home
        }
        const spots = seen.map(spotAt)
        const off = isLike ? 0 : Math.min(...spots.map((one) => metersApart(one, told)))
        const isKilled = diary.silences.some(
          ({ who, from: end }) => who === person.name && end <= from && from <= end + MINUTE,
        )
        const standing = duty === ON_DUTY && isKilled ? KILLED_METERS : NEAR_METERS
        // On the way, the town is asked for every few miles.
        const towns = [told, ...(isUnderWay ? [spotAt(from - MAY_BE_OFF.ms)] : [])].map(({ lat, lon }) =>
          nearestArea(lat, lon),
        )
        const isCorrected = diary.additions.some(
          (one) => one.who === person.name && one.what === 'another place' && one.from === from,
        )
        const found = {
          [`in ${truck}, not ${driven?.vehicle}`]:
            duty !== DRIVING ||
            !driven?.vehicle.startsWith('Truck') ||
            driven.vehicle === truck ||
            (!row.ASSETID && hasNoTruck(world, person)),
          [`${Math.round(off)} m from where he was`]: off < (isUnderWay ? UNDER_WAY_METERS : standing),
          [`in ${row.CITY}, not ${towns[0].city}`]:
            isCorrected || towns.some(({ city, state }) => city === row.CITY && state === row.STATE),
        }
        return wrongOf(found).map((text) => `${what} is ${text}`)
      })
  )
}

const LETTERS = { 0: OFF, 1: SLEEP, 2: DRIVE, 3: ON } as const

/** Up to this minute. */
const logOf = (duties: Case['duties'], end = Date.now()): Log =>
  duties
    .map(({ duty, from, to }, place) => {
      const until = place === duties.length - 1 ? roundLastMin(end) : to
      return LETTERS[duty].repeat(Math.max(0, minutes(until - from)))
    })
    .join('')

/**
 * His home page tells what the law still allows him, a minute more or less. Who rides beside his co-driver needs no break. Of who has missed
 * one today, the law's judge says no more until midnight.
 */
export function wrongHours({ duties, left, person }: Case): string[] {
  const { cycle } = US_SEVENTY.days
  const log = logOf(duties)
  const hasMissedBreak =
    findings(log, midnightBefore(log.length), US_SEVENTY, (kind) => kind === 'break').length > 0
  const needsNone = isOfTeam(person) && left.untilBreak === undefined
  const law = needsNone || hasMissedBreak ? { ...US_SEVENTY, days: { cycle } } : US_SEVENTY
  const found = [-1, 0, 1].map((ago) => gaugeDifferences(logOf(duties, Date.now() - ago * MINUTE), left, law))
  return found.every((all) => all.length > 0)
    ? found[0].map(({ sort, detail }) => `${timeText(Date.now())} has other hours left, ${sort}: ${detail()}`)
    : []
}

/** All find in his log what the law finds there. */
export function violations({ readings, duties, others, since }: Case): string[] {
  const midnight = dayDelta(since, 0)
  const log = logOf(duties)
  const [{ from: first }] = duties
  const found = findings(log, minutes(midnight - first), US_SEVENTY)
  const atCarrier = readings
    .filter(({ reader }) => reader === 'the log page')
    .map(({ day }) => ({
      ...{ reader: 'the carrier', day },
      violations: others
        .filter((row) => row.DUTYSTATUS === US_VIOLATION && dayDelta(row.STARTTIME, 0) === day)
        .map(({ VIOLATION }) => String(VIOLATION)),
    }))
  return [...readings, ...atCarrier].flatMap(({ reader, day, violations: told }) => {
    const [begin, end] = [day, dayDelta(day, 1)].map((midnight) => minutes(midnight - first))
    // Until he has had a whole rest, he breaks the law on each day on which he drives.
    const drives = (at: number, until: number) =>
      log.slice(Math.max(at, begin), Math.min(until + 1, end)).includes(DRIVE)
    const due = found.filter(({ at, until }) => drives(at, until)).map(({ kind }) => kind)
    // A split rest leaves open from when on he did.
    const mayBe = found.filter(({ from, until }) => drives(from, until)).map(({ kind }) => kind)
    const kinds = told?.map(kindOf) ?? due
    return due.every((kind) => kinds.includes(kind)) && kinds.every((kind) => mayBe.includes(kind))
      ? []
      : [`${dayText(day)} ${reader} reads other violations: ${told}, not ${due}`]
  })
}
