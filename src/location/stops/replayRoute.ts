// Works out the stops of a route day anew, from the stored track.

import { distance } from '../../core/geometry.ts'
import { MINUTE, MPS_TO_MPH } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { pointsBetween } from '../../hos/track.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { DRIVING_AWAY } from './geofences.ts'
import { type Leaving, NOT_LEAVING, processRoute } from './processRoute.ts'
import type { Sample, StopRules } from './stopRules.ts'
import {
  isArrived,
  isAtStop,
  type Route,
  sayArrival,
  sayDeparture,
  stopComplete,
  stopReady,
  withStop,
} from './stopTimes.ts'

/** On a fast road far from every stop, the track is read in larger steps. */
export type Thinning = { fasterThanMph: number; milesFromStops: number; minutesApart: number }

type Day = StopRules & {
  /** Nobody works on it any more. */
  isOver: boolean
  thinning: Thinning
}

/**
 * Undefined when the track knows nothing of the day: then what was recorded of it stands. It takes its time, and the
 * driver may arrive somewhere meanwhile.
 */
export async function replayRoute(recorded: Route, track: GpsPoint[], day: Day): Promise<Route | undefined> {
  const { routeDay } = day
  const midnight = dayDelta(routeDay, 1)
  const points = pointsBetween(track, routeDay, midnight - 1)
  // At midnight itself stands the last position of the day before.
  const first = points.find(({ ts }) => ts > routeDay)
  if (!first || recorded.length === 0) return undefined

  const cleared = recorded.map((stop) => asOf(first.ts, stop))
  const worked = recorded.length > 2 ? fromWork(points, recorded, day) : []
  const dayAfter = pointsBetween(track, midnight, dayDelta(routeDay, 2) - 1)
  const replayed = worked.length > 0 ? await walk(cleared, recorded, { worked, dayAfter }, day) : cleared
  return withEnd(replayed, recorded, day).map(filledByHand)
}

/** What happened before the track begins, it can't tell. */
function asOf(time: number, stop: RouteItem): RouteItem {
  const until = (known: number) => (known < time ? known : 0)
  const isHere = until(stop.ItemArrive) > 0
  return {
    ...stop,
    ItemStart: until(stop.ItemStart),
    ItemArrive: until(stop.ItemArrive),
    ItemDepart: until(stop.ItemDepart),
    ItemEnd: until(stop.ItemEnd),
    ArriveLAT: isHere ? stop.ArriveLAT : null,
    ArriveLONG: isHere ? stop.ArriveLONG : null,
    outside100Nautical: stop.outside100Nautical && until(stop.outside100Nautical),
    outsideNonCDL150Nautical: stop.outsideNonCDL150Nautical && until(stop.outsideNonCDL150Nautical),
  }
}

/**
 * The track knows that the truck stood there all night. The route begins with the driver's work: when the live positions
 * saw it begin, or when the truck first moves.
 */
function fromWork(points: GpsPoint[], route: Route, { DISTANCE_FOR_DEPARTING }: StopRules): GpsPoint[] {
  const { lat, lon } = points[0]
  const isAway = (point: GpsPoint) => distance(lat, lon, point.lat, point.lon, 'M') >= DISTANCE_FOR_DEPARTING
  const away = points.findIndex(isAway)
  const movedAt = points[away]?.ts ?? Number.POSITIVE_INFINITY
  const { ItemArrive: begunAt, ArriveLAT, ArriveLONG } = route[0]
  if (begunAt && begunAt < movedAt && ArriveLAT !== null && ArriveLONG !== null) {
    const begun = { ...points[0], ts: begunAt, lat: ArriveLAT, lon: ArriveLONG, speed: 0 }
    return [begun, ...points.filter(({ ts }) => ts > begunAt)]
  }
  if (away < 0) return route.some(({ said }) => said) ? points : []
  return points.slice(Math.max(0, away - 1))
}

type Seen = {
  sample: Sample
  /** Whether it still tells something, as the stops stand by then. */
  counts: (route: Route) => boolean
}

type Moved = { route: Route; leaving: Leaving }
type Happened = { at: number; moves: (moved: Moved) => Moved }

/** `dayAfter`: who stood at a stop over midnight leaves it then. */
type Points = { worked: GpsPoint[]; dayAfter: GpsPoint[] }

/** So many positions move the stops before the screen gets its turn. */
const SLICE = 50

async function walk(cleared: Route, recorded: Route, { worked, dayAfter }: Points, day: Day): Promise<Route> {
  const track = [...worked, ...dayAfter].map(sampleOf)
  const seen: Seen[] = [
    ...recorded.flatMap((stop, index) => witnessed(stop, index, track)),
    ...thinned(worked, day),
    ...dayAfter.map((point) => ({ sample: sampleOf(point), counts: isAtStop })),
  ]
  const happened: Happened[] = [
    ...seen.map(({ sample, counts }) => ({
      at: sample.at,
      moves: (moved: Moved) =>
        counts(moved.route) ? processRoute(moved.route, moved.leaving, sample, day) : moved,
    })),
    ...recorded.flatMap(said),
  ]
  let moved: Moved = { route: cleared, leaving: NOT_LEAVING }
  for (const [index, { moves }] of happened.toSorted((one, other) => one.at - other.at).entries()) {
    if (index % SLICE === SLICE - 1) await wait(0)
    moved = moves(moved)
  }
  return moved.route
}

/** It needs no position to bear it out. */
function said({ said = {}, ArriveLAT: lat, ArriveLONG: lon }: RouteItem, index: number): Happened[] {
  const { ItemArrive, ItemDepart } = said
  const place = lat !== null && lon !== null ? { lat, lon } : undefined
  const saysAt = (at: number | undefined, says: (route: Route, at: number) => Route): Happened[] =>
    at ? [{ at, moves: ({ route }) => ({ route: says(route, at), leaving: NOT_LEAVING }) }] : []
  return [
    ...saysAt(ItemArrive, (route, at) => sayArrival(route, index, at, place)),
    ...saysAt(ItemDepart, (route, at) => sayDeparture(route, index, at)),
  ]
}

/** The track has a point every few minutes. The live positions, seconds apart, know exactly when the driver came and went. */
function witnessed(stop: RouteItem, index: number, track: Sample[]): Seen[] {
  const { ItemArrive, ItemDepart, ForceArrive, ArriveLAT: lat, ArriveLONG: lon } = stop
  const seen: Seen[] = []
  if (index > 0 && ItemArrive && !ForceArrive && lat !== null && lon !== null) {
    const sample = { at: ItemArrive, lat, lon, speed: 0, accuracy: 0 }
    seen.push({ sample, counts: (route) => stopReady(route[index]) })
  }
  if (ItemDepart) {
    // The next point must bear it out. It takes two positions to leave.
    const next = track.find(({ at }) => at >= ItemDepart) ?? track.at(-1)!
    const sample = { ...next, at: ItemDepart, speed: Math.max(next.speed, DRIVING_AWAY + 1) }
    const left = { sample, counts: (route: Route) => isArrived(route[index]) }
    seen.push(left, left)
  }
  return seen
}

function thinned(points: GpsPoint[], { thinning }: Day): Seen[] {
  const { fasterThanMph, milesFromStops, minutesApart } = thinning
  let last = 0
  const isFarFromAll = (route: Route, { lat, lon }: GpsPoint) =>
    route
      .slice(1, -1)
      .every(
        ({ JobLat, JobLon, ItemArrive, ItemDepart }) =>
          (!ItemArrive || ItemDepart > 0) && distance(JobLat, JobLon, lat, lon, 'M') >= milesFromStops,
      )
  return points.map((point) => ({
    sample: sampleOf(point),
    counts(route) {
      const isSoon = point.ts - last < minutesApart * MINUTE
      if (isSoon && point.speed > fasterThanMph && isFarFromAll(route, point)) return false
      last = point.ts
      return true
    },
  }))
}

const sampleOf = ({ ts, lat, lon, speed, accuracy }: GpsPoint): Sample => ({
  at: ts,
  lat,
  lon,
  speed: speed / MPS_TO_MPH,
  accuracy,
})

/** No position tells the end of the route to who has clocked out: it stays as it was noted then. */
function withEnd(route: Route, recorded: Route, { isOver }: Day): Route {
  const end = recorded.length - 1
  return isOver && stopComplete(recorded[end]) && !stopComplete(route[end])
    ? withStop(route, end, recorded[end])
    : route
}

/** A stop whose arrival was entered by hand is done, wherever the truck was. */
function filledByHand(stop: RouteItem): RouteItem {
  const { ForceArrive, ItemStart, ItemArrive, ItemDepart, ItemEnd } = stop
  if (!ForceArrive) return stop
  return {
    ...stop,
    ItemStart: ItemStart || ForceArrive,
    ItemArrive: ItemArrive || ForceArrive,
    ItemDepart: ItemDepart || ForceArrive,
    ItemEnd: ItemEnd || ForceArrive,
  }
}
