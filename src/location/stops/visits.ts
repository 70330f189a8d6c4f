// What the driver or the carrier says of a stop. Where the truck stood, `processRoute.ts` notes in the same list.
//
// An ordinary morning of a driver who is due at the mill twice:
//
//   place      by      came  left
//   elsewhere  track   8:00  8:22  The mill's dock.
//   mill       driver  8:20  8:20  He taps "Depart", and rolls two minutes later.
//   farm       driver  8:05  8:22  "Arrive", tapped on the wrong line. When he takes it back, only this entry goes.
//   elsewhere  track   9:00        The mill's dock again.
//
// `stays.ts` gives the halts to the stops. Once the tap on the farm is taken back, the carrier reads: mill 8:00-8:20, mill 9:00.
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { END_OF_ROUTE, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor, type Place } from './geofences.ts'

export type Visits = readonly Visit[]

const placeOf = ({ JobID, JobName }: RouteItem): Visit['place'] =>
  JobID || (JobName === END_OF_ROUTE ? 'end' : 'start')

/** The truck stood there. All other entries are words, or the beginning and the end of a day's work. */
export const isHalt = ({ by, place }: Visit) => by === 'track' && place !== 'start'

/** A phone that stands still sends no positions. One position elsewhere, and none for so long, show that the driver has left. */
const SILENCE = 3 * MINUTE

export const leftAt = ({ left, saidLeft, awaySince = Infinity }: Visit, now: number) =>
  saidLeft ?? (left || (now - awaySince > SILENCE ? awaySince : 0))

/**
 * Nobody leaves a place and comes back within this time. It was one visit: the driver had tapped "Arrive" before the gate, or
 * stray positions had shown him away.
 */
export const SOON = 5 * MINUTE

/** Who stands for so long has spent the night there. */
export const REST = 5 * HOUR

type Span = Pick<Visit, 'came' | 'left'>
/** Who hasn't left yet stays on. */
export const endOf = ({ left }: Pick<Visit, 'left'>) => left || Infinity
export const overlap = (one: Span, other: Span) => one.came < endOf(other) && other.came < endOf(one)
/** He had left the one place just before he came to the other, or hasn't left it. */
export const isSoon = (one: Span, other: Span) => other.came - endOf(one) < SOON

/** Whether a word is about this stop, or about another order for its address. */
export const isAbout = ({ place, routeDay }: Visit, stop: RouteItem) =>
  place === stop.JobID && routeDay === stop.routeDay

export const inOrder = <One extends Visit>(visits: readonly One[]) =>
  visits.toSorted((one, other) => one.came - other.came)

/** The driver halts elsewhere, or signs out: the phone sees no more of his truck where it stood. */
export const endVisit = (one: Visit, at: number) => ({ ...one, left: one.left || one.awaySince || at })

/** The truck has stood on at this `halt`, wherever its driver was meanwhile. */
export const stoodOn = (visits: Visits, halt: Visit, left = 0): Visits =>
  visits
    .with(visits.indexOf(halt), { ...halt, left })
    .filter((visit) => !isHalt(visit) || visit.came < halt.left)

/** The driver taps "Arrive": that counts wherever the truck is. `here`: the truck's position, if the phone has a fresh one. */
export function sayArrival(visits: Visits, stop: RouteItem, came: number, here?: Place): Visits {
  const { routeDay, JobID: place, RouteDetailID: line, JobLat: lat, JobLon: lon } = stop
  return [
    ...visits,
    { routeDay, place, line, by: 'driver', came, left: 0, lat, lon, ...here, isUnseen: !here },
  ]
}

/** The driver taps "Depart". */
export function sayDeparture(visits: Visits, stop: RouteItem, saidLeft: number): Visits {
  const { routeDay, JobID: place, RouteDetailID: line, JobLat: lat, JobLon: lon } = stop
  return [
    ...visits,
    { routeDay, place, line, by: 'driver', came: saidLeft, left: saidLeft, saidLeft, lat, lon },
  ]
}

/**
 * The driver takes back what he last said of the stop. If he has said nothing, he wasn't where the app believes that he was. The same
 * list, if the stop has no arrival.
 */
export function takeBack(visits: Visits, stop: RouteItem, now: number): Visits {
  const { routeDay, JobID: place, ItemArrive: came, ItemDepart, JobLat: lat, JobLon: lon } = stop
  const index = visits.findLastIndex(
    (visit) =>
      visit.place === place && visit.routeDay === routeDay && visit.by === 'driver' && !visit.isDenied,
  )
  if (index >= 0) return visits.toSpliced(index, 1)
  const left = ItemDepart || now
  return came ? [...visits, { routeDay, place, by: 'driver', came, left, lat, lon, isDenied: true }] : visits
}

/** Adds what the carrier knows of these stops. The driver may have been there with another phone. */
export function hear(visits: Visits, stops: readonly RouteItem[]): Visits {
  const heard = stops
    .filter(({ ItemArrive }) => ItemArrive > 0)
    .map((stop): Visit => {
      const { routeDay, JobLat, JobLon, ForceArrive, ItemArrive: came, ItemDepart } = stop
      const place = placeOf(stop)
      // The carrier doesn't know where the driver's day began. The next position tells.
      if (place === 'start')
        return { routeDay, place, by: 'carrier', came, left: ItemDepart, lat: 0, lon: 0, isUnseen: true }
      // The carrier knows the position of an arrival that the driver tapped. Any other was at the listed place.
      const at = { lat: stop.ArriveLAT ?? JobLat, lon: stop.ArriveLONG ?? JobLon }
      // No phone notices an arrival far from the door: the driver said it.
      const by = ForceArrive || !isAtDoor(stop, at) ? 'driver' : 'carrier'
      // An arrival that he entered by hand in his log is over at once.
      return { routeDay, place, by, came, left: ItemDepart || ForceArrive, ...at }
    })
  const isSame = (one: Visit) => (other: Visit) =>
    one.routeDay === other.routeDay && one.place === other.place && Math.abs(one.came - other.came) < SECOND
  // The other phone may have seen the end of a visit that is still open here.
  const known = visits.map((visit) => {
    const { left } = heard.find(isSame(visit)) ?? visit
    return { ...visit, left: visit.left || left }
  })
  return inOrder([...known, ...heard.filter((visit) => !visits.some(isSame(visit)))])
}
