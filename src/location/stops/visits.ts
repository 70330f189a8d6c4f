// What the driver or the carrier says of a visit. What the positions show, `processRoute.ts` adds.
//
// An ordinary morning of a driver who is due at the mill twice:
//
//   place  by      came  left  saidLeft
//   mill   track   8:00  8:22  8:20      He taps "Depart", and rolls two minutes later: one visit, not two.
//   farm   driver  8:05                  "Arrive", tapped on the wrong line. When he takes it back, only this entry goes.
//   mill   track   9:00                  He has been away, so this is a second visit.
//
// `timesFrom.ts` gives each visit to the first stop at its place that has none yet. The carrier reads: mill 8:00-8:20, mill 9:00.
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { END_OF_ROUTE, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor, milesApart, type Place } from './geofences.ts'

export type Visits = readonly Visit[]

export const placeOf = ({ JobID, JobName }: RouteItem): Visit['place'] =>
  JobID || (JobName === END_OF_ROUTE ? 'end' : 'start')

/** A phone that stands still sends no positions. One position elsewhere, and none for so long, show that the driver has left. */
const SILENCE = 3 * MINUTE

export const leftAt = ({ left, saidLeft, awaySince = Infinity }: Visit, now: number) =>
  saidLeft ?? (left || (now - awaySince > SILENCE ? awaySince : 0))

/**
 * Nobody leaves a place and comes back within this time. It was one visit: the driver had tapped "Arrive" before the gate, or
 * stray positions had shown him away.
 */
const SOON = 5 * MINUTE

/** Whether a driver who is at the visit's place `at` this time is still on the same visit. */
export const goesOn = ({ left, saidLeft }: Visit, at: number) => !saidLeft && (!left || at - left < SOON)

/** A shorter visit may have been a red light before the door. */
const PASSING = 3 * MINUTE

/** The driver may still have to come: he only halted there, or tapped "Arrive" while the track showed him at another stop. */
export const isDoubtful = ({ by, came, left, saidLeft, isOdd }: Visit) =>
  isOdd || (by === 'track' && !saidLeft && left > 0 && left - came < PASSING)

export const inOrder = (visits: Visits) => visits.toSorted((one, other) => one.came - other.came)

/** The driver taps "Arrive": that counts wherever the truck is. `here`: the truck's position, if the phone has a fresh one. */
export function sayArrival(visits: Visits, stop: RouteItem, came: number, here?: Place): Visits {
  const { routeDay, JobID: place, JobLat: lat, JobLon: lon } = stop
  // Who taps before the phone has seen him leave the last stop may be nearly there.
  const isNearer = (other: Visit) => here && milesApart(here, { lat, lon }) < milesApart(here, other)
  const isElsewhere = (other: Visit) => Number(other.place) > 0 && other.place !== place && !isNearer(other)
  const isOdd = visits.some((other) => !other.left && other.by === 'track' && isElsewhere(other))
  const visit: Visit = { routeDay, place, by: 'driver', came, left: 0, lat, lon, ...here }
  return [...visits, { ...visit, isUnseen: !here, isOdd }]
}

/**
 * The driver taps "Depart". The visit stays open until the positions show the truck away. If the phone knows of no visit there,
 * it makes one that began when the stop was due.
 */
export function sayDeparture(visits: Visits, stop: RouteItem, saidLeft: number): Visits {
  const index = visits.findLastIndex(({ place, left }) => place === stop.JobID && !left)
  if (index >= 0) return visits.with(index, { ...visits[index], saidLeft })
  const [visit] = sayArrival([], stop, Math.min(stop.ScheduleDate, saidLeft))
  return inOrder([...visits, { ...visit, by: 'carrier', left: saidLeft }])
}

/**
 * The driver takes back what he last said of the stop. What the positions showed meanwhile stands in entries of its own, and
 * counts again. The same list, if he has said nothing.
 */
export function takeBack(visits: Visits, stop: RouteItem): Visits {
  const { JobID, ItemArrive, ItemDepart } = stop
  // The carrier has an arrival away from the stop's door only if the driver tapped "Arrive", here on another phone.
  const isSaid = (visit: Visit) =>
    visit.by === 'driver' || visit.saidLeft || (visit.by === 'carrier' && !isAtDoor(stop, visit))
  const index = visits.findLastIndex(
    (visit) =>
      ItemArrive > 0 &&
      visit.place === JobID &&
      isSaid(visit) &&
      visit.came >= ItemArrive &&
      (!ItemDepart || visit.came <= ItemDepart),
  )
  if (index < 0) return visits
  return visits[index].saidLeft
    ? visits.with(index, { ...visits[index], saidLeft: undefined })
    : visits.toSpliced(index, 1)
}

/** Adds what the carrier knows of these stops. The driver may have been there with another phone. */
export function hear(visits: Visits, stops: readonly RouteItem[]): Visits {
  const heard = stops
    .filter(({ ItemArrive }) => ItemArrive > 0)
    .map(
      (stop): Visit => ({
        ...{ routeDay: stop.routeDay, place: placeOf(stop), by: 'carrier' },
        // An arrival that the driver entered by hand in his log is over at once.
        ...{ came: stop.ItemArrive, left: stop.ItemDepart || stop.ForceArrive },
        // The carrier knows the position of an arrival that the driver tapped. Any other was at the listed place.
        ...{ lat: stop.ArriveLAT ?? stop.JobLat, lon: stop.ArriveLONG ?? stop.JobLon },
      }),
    )
  const isSame = (one: Visit) => (other: Visit) =>
    one.routeDay === other.routeDay && one.place === other.place && Math.abs(one.came - other.came) < SECOND
  // The other phone may have seen the end of a visit that is still open here.
  const known = visits.map((visit) => (!visit.left && !visit.saidLeft && heard.find(isSame(visit))) || visit)
  return inOrder([...known, ...heard.filter((visit) => !visits.some(isSame(visit)))])
}
