// The customers of a fleet, and an office like many: it plans in the evening for tomorrow, in the night, or when the driver is under
// way already; for a trip of several days at once, and some days not at all.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { CUSTOMER, LIVESTOCK, OWN_COMPANY, type Place, SOURCE, YARD } from '../carrier/places.ts'
import type { Random } from '../random.ts'
import { does } from './habits.ts'
import { beside, HOME, metersApart, type Spot } from './roads.ts'

export type Edition = 'plain' | 'farms' | 'short haul'

/** `door`: where the truck really stops. The office's list may have the place elsewhere. */
export type Known = Place & { door: Spot }

const KM = 1000

export function placeAt(number: number, door: Spot, kind: number, listed = door, name?: string): Known {
  return {
    ...{ JobID: 900 + number, JobName: name ?? `${kind === SOURCE ? 'Farm' : 'Customer'} ${number}` },
    ...{ JobAddress: `${number} Mill Rd`, JobCity: 'Jasper', JobState: 'MO', JobZipcode: '64755' },
    ...{
      JobLat: listed.lat,
      JobLon: listed.lon,
      JobLocationBased: kind,
      Polygon: [],
      CompanyID: OWN_COMPANY,
    },
    CTIDX: kind === SOURCE && number % 2 === 0 ? LIVESTOCK : 0,
    door,
  }
}

const kindIn = (edition: Edition) => (edition === 'farms' ? SOURCE : CUSTOMER)

/** Six places in a row, 7 km apart; every third is listed 4 km from its door. */
export const placesOf = (edition: Edition): Known[] =>
  Array.from({ length: 6 }, (_, index) => {
    const door = beside(HOME, (index + 1) * 7 * KM)
    const isWrong = index % 3 === 2
    const kind = kindIn(edition)
    const place = placeAt(index + 1, door, kind, isWrong ? beside(door, 0, -3750) : door)
    return isWrong ? { ...place, JobName: `${place.JobName}, listed elsewhere` } : place
  })

export const TERMINAL = placeAt(-1, HOME, YARD, HOME, 'Jasper Terminal')

/** Metres between two doors: one building, across the street, along a street. */
const GAPS = { plain: [0, 40, 80, 80, 150, 250, 400], farms: [700, 1200, 2500] }

/** The customers of a driver's fleet: some alone, some next door to each other, one beside his own yard, and one street. */
export function townOf(edition: Edition, random: Random): Known[] {
  const isStreet = edition !== 'farms' && does({ random }, 'hasStreet')
  const kind = kindIn(edition)
  const gaps = edition === 'farms' ? GAPS.farms : GAPS.plain
  const far = () => (random.chance(50) ? 1 : -1) * (2 + random.below(10)) * KM
  const doors: { door: Spot; gap: number }[] = []
  const isNextDoor = does({ random }, 'hasNeighbours')
  const rows = isStreet ? [25] : isNextDoor ? [1, 1, 2, 1, 2, 3, 1] : Array.from({ length: 11 }, () => 1)
  for (const [row, length] of rows.entries()) {
    const gap = isStreet ? random.oneOf([60, 100, 150]) : random.oneOf(gaps)
    const begin = row === 3 && edition !== 'farms' ? beside(HOME, 0, 300) : beside(HOME, far(), far())
    for (let index = 0; index < length; index++)
      doors.push({ door: beside(begin, 0, index * gap), gap: length > 1 ? gap : 300 })
  }
  // He may load at a warehouse of his own in the morning, and unload there in the evening.
  const base = edition === 'plain' && does({ random }, 'loadsAtHome') ? [placeAt(40, HOME, kind)] : []
  const customers = doors.map(({ door, gap }, index) => {
    // The address is a little off the door, but no other door is nearer to it.
    const off = () => Math.round(Math.min(60, gap * 0.3) * (random.below(201) / 100 - 1))
    return placeAt(index + 1, door, kind, beside(door, off(), off()))
  })
  return [...base, ...customers]
}

/** A stop of the driver's day. */
export type Errand = {
  day: number
  place: Known
  due: string
  /** The carrier's `RouteDetailID`, once it is entered. */
  id?: number
  isDone?: boolean
  /** By mistake, the office has entered the other one twice: this is the second. */
  copyOf?: Errand
}

export type Plan = {
  at: number
  day: number
  stops: Errand[]
  name: string
  /** The driver was told by phone before it was entered. */
  isTold?: boolean
}

const HABITS = {
  'in the evening': -5 * HOUR,
  'just after midnight': MINUTE,
  'in the night': 4 * HOUR,
  'when he is under way': 6 * HOUR + 10 * MINUTE,
}
const NAMES = Object.keys(HABITS) as (keyof typeof HABITS)[]

type Fleet = { edition: Edition; random: Random; town: Known[] }

/** What the office plans for `day`; now and then for several days at once. `begin`: where he will have slept, if he is due there first. */
export function plansFrom(day: number, fleet: Fleet, begin?: Known): Plan[] {
  const { random } = fleet
  if (!begin && does(fleet, 'isTold'))
    return [
      { at: day + 10 * HOUR, day, stops: stopsOn(day, fleet), name: 'when he has been there', isTold: true },
    ]
  const name = random.oneOf(NAMES.slice(0, begin ? 1 : 4))
  const days = random.chance(25) ? 2 : 1
  return Array.from({ length: days }, (_, after) => {
    const planned = dayDelta(day, after)
    return {
      at: day + HABITS[name],
      day: planned,
      stops: stopsOn(planned, fleet, after ? undefined : begin),
      name,
    }
  })
}

const isAtHome = ({ door }: Known) => metersApart(door, HOME) < 1

/** Minutes that the office reckons for a customer. */
const USUAL = 25

export function stopsOn(day: number, fleet: Fleet, begin?: Known): Errand[] {
  const { edition, random, town } = fleet
  const isStreet = town.length > 20
  const base = town.filter(isAtHome)
  const wanted = town.filter(
    (place) => place !== begin && !isAtHome(place) && random.chance(isStreet ? 60 : 45),
  )
  const yard = edition === 'short haul' ? [TERMINAL] : begin ? [] : base
  const places = [...yard, ...(begin ? [begin] : []), ...inRounds(wanted, fleet), ...base]
  const isByEvening = does(fleet, 'isDueByEvening')
  let at = day + 7 * HOUR
  let from: Spot = HOME
  return places.map((place) => {
    const errand = { day, place, due: isByEvening ? '17:00' : formatDate(at - (at % (5 * MINUTE)), 'HH:mm') }
    at += (metersApart(from, place.door) / 900 + (isStreet ? 8 : USUAL)) * MINUTE
    from = place.door
    return errand
  })
}

/** Each once, a shuttle between two of them, or a round that ends where it began. */
function inRounds(places: Known[], fleet: Fleet): Known[] {
  const [first, second] = places
  if (!second || !does(fleet, 'comesTwice')) return places
  return fleet.random.chance(50) ? [first, second, first, second] : [...places, first]
}
