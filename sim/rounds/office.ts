// An office like many: it plans in the evening for tomorrow, in the night, or when the driver is under way already; for a
// trip of several days at once, and some days not at all. Its list has some places wrong.
import { HOUR, MINUTE } from '../../src/core/text/units.ts'
import { dayDelta } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { CUSTOMER, LIVESTOCK, OWN_COMPANY, type Place, SOURCE, YARD } from '../carrier/places.ts'
import type { Random } from '../random.ts'
import { does } from './habits.ts'

export type Edition = 'plain' | 'farms' | 'short haul'

export type Spot = { lat: number; lon: number }
/** `door`: where the truck really stops. The office's list may have the place elsewhere. */
export type Known = Place & { door: Spot }

export const HOME: Spot = { lat: 37.08, lon: -94.51 }
const KM = 1 / 111.2
/** Farther than a farm's arrival radius. */
const WRONG_BY = 3 * KM

function placeAt(index: number, kind: number, isWrong: boolean): Known {
  const door = { lat: HOME.lat + index * 7 * KM, lon: HOME.lon }
  const name = `${kind === SOURCE ? 'Farm' : 'Customer'} ${index}${isWrong ? ', listed elsewhere' : ''}`
  return {
    ...{
      JobID: 900 + index,
      JobName: name,
      JobAddress: `${index} Mill Rd`,
      JobCity: 'Jasper',
      JobState: 'MO',
    },
    ...{ JobZipcode: '64755', JobLat: door.lat, JobLon: door.lon - (isWrong ? WRONG_BY * 1.25 : 0) },
    ...{ JobLocationBased: kind, Polygon: [], CompanyID: OWN_COMPANY },
    CTIDX: kind === SOURCE && index % 2 === 0 ? LIVESTOCK : 0,
    door,
  }
}

export const placesOf = (edition: Edition): Known[] =>
  Array.from({ length: 6 }, (_, index) =>
    placeAt(index + 1, edition === 'farms' ? SOURCE : CUSTOMER, index % 3 === 2),
  )

export const TERMINAL: Known = {
  ...placeAt(-1, YARD, false),
  JobName: 'Jasper Terminal',
}

/** A stop of the driver's day. */
export type Errand = {
  day: number
  place: Known
  due: string
  /** The carrier's `RouteDetailID`, once it is entered. */
  id?: number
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
  'when he is under way': 7 * HOUR + 10 * MINUTE,
}
const NAMES = Object.keys(HABITS) as (keyof typeof HABITS)[]

type Fleet = { edition: Edition; random: Random }

/** What the office plans for `day`; now and then for several days at once. */
export function plansFrom(day: number, fleet: Fleet, hub?: Known): Plan[] {
  const { random } = fleet
  if (random.chance(15)) return [{ at: day, day, stops: [], name: 'not at all' }]
  if (does(fleet, 'isTold')) {
    // These stops are entered after the driver has been there, so none may be due tonight.
    const stops = stopsOn(day, fleet, hub, 6)
    return [{ at: day + 8.5 * HOUR, day, stops, name: 'when he has been there', isTold: true }]
  }
  const name = random.oneOf(NAMES)
  const days = random.chance(25) ? 2 + random.below(2) : 1
  return Array.from({ length: days }, (_, after) => {
    const planned = dayDelta(day, after)
    return { at: day + HABITS[name], day: planned, stops: stopsOn(planned, fleet, hub), name }
  })
}

function stopsOn(day: number, fleet: Fleet, hub?: Known, from = 7): Errand[] {
  const { edition, random } = fleet
  const places = placesOf(edition).filter((place) => random.chance(40) && place.JobID !== hub?.JobID)
  const first = edition === 'short haul' ? [TERMINAL] : []
  const byDay = [...first, ...inRounds(places, fleet)].map((place, index) => ({
    ...{ day, place },
    due: formatDate(day + (from + index) * HOUR + random.below(6) * 10 * MINUTE, 'HH:mm'),
  }))
  if (!hub) return byDay
  return [...(random.chance(50) ? byDay : []), { day, place: hub, due: '23:30' }]
}

/** Each once, a shuttle between two of them, or a round that ends where it began. */
function inRounds(places: Known[], fleet: Fleet): Known[] {
  const [first, second] = places
  if (!second || !does(fleet, 'comesTwice')) return places
  return fleet.random.chance(50) ? [first, second, first, second] : [...places, first]
}
