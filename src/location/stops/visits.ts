// What is said of a visit, by the driver or the carrier. What the track sees, `processRoute.ts` adds.
//
// An ordinary morning, on which he is due at the mill twice:
//
//   place  by      came  left  saidLeft
//   mill   track   8:00  8:22  8:20      He taps "Depart", and rolls two minutes later: until then, nobody arrives there anew.
//   farm   driver  8:05                  "Arrive", tapped on the wrong line. He takes it back: this entry goes, and no other changes.
//   mill   track   9:00                  He has been away: a second visit.
//
// `timesFrom.ts` gives each to the first stop at its place that has none. The carrier reads: mill 8:00-8:20, mill 9:00.
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { END_OF_ROUTE, type RouteItem, type Visit } from '../../records/route/jobList.ts'
import { isAtDoor, type Place } from './geofences.ts'

export type Visits = readonly Visit[]

export const placeOf = ({ JobID, JobName }: RouteItem): Visit['place'] =>
  JobID || (JobName === END_OF_ROUTE ? 'end' : 'start')

/** A phone that stands says nothing: one position elsewhere, and no other since, has shown him away. */
const SILENCE = 3 * MINUTE

export const leftAt = ({ left, saidLeft, awaySince = Infinity }: Visit, now: number) =>
  saidLeft ?? (left || (now - awaySince > SILENCE ? awaySince : 0))

/** So soon, nobody comes back: he has said before the gate that he was there, or stray positions showed him away. */
const SOON = 10 * MINUTE

/** Who is there (again) at this time is still on the same visit. */
export const goesOn = ({ left, saidLeft, lastSeen = left }: Visit, at: number) =>
  !saidLeft && (!left || at - lastSeen < SOON)

/** So long, he may only have waited at a red light before the door. */
export const PASSING = 3 * MINUTE

export const inOrder = (visits: Visits) => visits.toSorted((one, other) => one.came - other.came)

/** That counts, wherever the truck is. `here`: undefined where no position tells. */
export function sayArrival(visits: Visits, stop: RouteItem, came: number, here?: Place): Visits {
  const { routeDay, JobID: place, JobLat: lat, JobLon: lon } = stop
  const lastSeen = here && came
  const isOdd = visits.some(
    (other) => !other.left && other.by === 'track' && Number(other.place) > 0 && other.place !== place,
  )
  return [...visits, { routeDay, place, by: 'driver', came, left: 0, lat, lon, ...here, lastSeen, isOdd }]
}

/** Until the truck is away, its visit stays open for the track. Where none was seen, it began when it was due. */
export function sayDeparture(visits: Visits, stop: RouteItem, saidLeft: number): Visits {
  const index = visits.findLastIndex(({ place, left }) => place === stop.JobID && !left)
  if (index >= 0) return visits.with(index, { ...visits[index], saidLeft })
  const [visit] = sayArrival([], stop, Math.min(stop.ScheduleDate, saidLeft))
  return inOrder([...visits, { ...visit, by: 'carrier', left: saidLeft }])
}

/** He takes his last word on the stop back: the track has gone on seeing for itself, and counts again. */
export function takeBack(visits: Visits, stop: RouteItem): Visits {
  const { JobID, ItemArrive, ItemDepart } = stop
  // What the carrier has heard from elsewhere than its door, he had said on another phone.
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

/** What the carrier knows of these stops: another phone of his may have been there. */
export function hear(visits: Visits, stops: readonly RouteItem[]): Visits {
  const heard = stops
    .filter(({ ItemArrive }) => ItemArrive > 0)
    .map(
      (stop): Visit => ({
        ...{ routeDay: stop.routeDay, place: placeOf(stop), by: 'carrier' },
        // Where he entered it in his log by hand, he is done there.
        ...{ came: stop.ItemArrive, left: stop.ItemDepart || stop.ForceArrive },
        // He was told where; elsewhere it was the listed place.
        ...{ lat: stop.ArriveLAT ?? stop.JobLat, lon: stop.ArriveLONG ?? stop.JobLon },
      }),
    )
  const isSame = (one: Visit) => (other: Visit) =>
    one.routeDay === other.routeDay && one.place === other.place && Math.abs(one.came - other.came) < SECOND
  // Another phone has seen him leave.
  const known = visits.map((visit) => (!visit.left && !visit.saidLeft && heard.find(isSame(visit))) || visit)
  return inOrder([...known, ...heard.filter((visit) => !visits.some(isSame(visit)))])
}
