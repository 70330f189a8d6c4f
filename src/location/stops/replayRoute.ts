// Finds the visits of a route day anew, from the stored track.

import { distance } from '../../core/geometry.ts'
import { MINUTE, MPS_TO_MPH } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { pointsBetween } from '../../hos/track.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Visit } from '../../records/route/jobList.ts'
import { DRIVING_AWAY } from './geofences.ts'
import { begin, holds, processRoute, seeAway } from './processRoute.ts'
import { measureRadius } from './shortHaulDistance.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { type Route, withStop } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { inOrder, type Visits } from './visits.ts'

/** On a fast road far from every stop, the track is read in larger steps. */
export type Thinning = { fasterThanMph: number; milesFromStops: number; minutesApart: number }

type Day = StopRules & { thinning: Thinning }

type Moves = (visits: Visits, days: Route[]) => Visits
type Sees = (sample: Sample) => Moves
type Happened = { at: number; moves: Moves }

/** So many positions are looked at before the screen gets its turn. */
const SLICE = 50

/**
 * Undefined when the track knows nothing of the day: then what was recorded of it stands. It takes its time, and the
 * driver may arrive somewhere meanwhile.
 */
export async function replayRoute(
  recorded: Visits,
  plan: Route,
  track: GpsPoint[],
  day: Day,
): Promise<Visits | undefined> {
  const { routeDay } = day
  const midnight = dayDelta(routeDay, 1)
  // At midnight itself stands an older position.
  const points = pointsBetween(track, routeDay + 1, midnight - 1)
  const [first] = points
  if (!first || plan.length === 0) return undefined

  // What happened before the track begins, it can't tell.
  const isAsked = ({ came, left }: Visit) => came < midnight && (!left || left >= first.ts)
  const later = recorded.filter(({ came }) => came >= midnight)
  const earlier = recorded.filter(({ came }) => came < first.ts)
  let visits: Visits = earlier.map((visit) => (isAsked(visit) ? anew(visit) : visit))

  const dayAfter = pointsBetween(track, midnight + 1, dayDelta(routeDay, 2) - 1)
  const worksFrom = beginOfWork(points, recorded, day)
  const tells = thinned(plan, day)
  const leaves: Sees = (sample) => (seen, days) => seeAway(seen, sample, { ...day, days })
  const look: Sees = (sample) => (seen, days) => {
    // Where another phone saw him, he was.
    const isKnown = seen.some(({ left }) => left > sample.at)
    const canArrive = sample.at >= worksFrom && !isKnown
    return processRoute(seen, sample, { ...day, canArrive, days })
  }
  const happened: Happened[] = [
    ...recorded
      .filter(isAsked)
      .flatMap((visit) => witnessed(visit, [...points, ...dayAfter], first.ts, { look, leaves })),
    ...points.map((point): Happened => {
      const moves = look(sampleOf(point))
      return { at: point.ts, moves: (seen, days) => (tells(point, seen) ? moves(seen, days) : seen) }
    }),
    ...dayAfter.map((point) => ({ at: point.ts, moves: leaves(sampleOf(point)) })),
  ]
  let days = [timesFrom(plan, visits, first.ts, day)]
  for (const [index, { at, moves }] of happened.toSorted((one, other) => one.at - other.at).entries()) {
    if (index % SLICE === SLICE - 1) await wait(0)
    const seen = moves(visits, days)
    if (seen !== visits) days = [timesFrom(plan, seen, at, day)]
    visits = seen
  }
  return inOrder([...visits, ...later])
}

/** As it was while it went on. What others have seen of it, this track can't tell. */
const anew = (visit: Visit): Visit =>
  visit.by === 'carrier' || visit.left === visit.came ? visit : { ...visit, left: 0, awaySince: undefined }

/**
 * The track knows that the truck stood there all night. The route begins with the driver's work: when the live positions
 * saw it begin, or when the truck first moves.
 */
function beginOfWork(points: GpsPoint[], recorded: Visits, { routeDay, ...rules }: StopRules): number {
  const { lat, lon } = points[0]
  const isAway = (point: GpsPoint) =>
    distance(lat, lon, point.lat, point.lon, 'M') >= rules.DISTANCE_FOR_DEPARTING
  const away = points.findIndex(isAway)
  const start = recorded.find((visit) => visit.place === 'start' && visit.routeDay === routeDay)
  return Math.min(start?.came ?? Infinity, points[Math.max(0, away - 1)].ts + (away < 0 ? Infinity : 0))
}

/** The track has a point every few minutes. The live positions, seconds apart, know exactly when the driver came and went. */
function witnessed(
  visit: Visit,
  track: GpsPoint[],
  from: number,
  { look, leaves }: { look: Sees; leaves: Sees },
): Happened[] {
  const { place, by, came, left, saidLeft, lat, lon } = visit
  const begins: Moves = (seen, days) => {
    if (by !== 'track') return [...seen, anew(visit)]
    if (typeof place === 'string') return look({ at: came, lat, lon, speed: 0, accuracy: 0 })(seen, days)
    const held = seen.find(holds(came))
    if (!held) return begin(seen, anew(visit))
    // The track has seen him there before; what he said of it stays.
    return seen.map((other) => (other === held && place === held.place ? { ...held, saidLeft } : other))
  }
  // The next point must bear it out. It takes two positions to leave.
  const next = sampleOf(track.find(({ ts }) => ts >= left) ?? track.at(-1)!)
  const goes = leaves({ ...next, at: left, speed: Math.max(next.speed, DRIVING_AWAY + 1) })
  return [
    ...(came >= from ? [{ at: came, moves: begins }] : []),
    ...(left && by !== 'carrier'
      ? [{ at: left, moves: (seen: Visits, days: Route[]) => goes(goes(seen, days), days) }]
      : []),
  ]
}

function thinned(plan: Route, { thinning }: Day): (point: GpsPoint, visits: Visits) => boolean {
  const { fasterThanMph, milesFromStops, minutesApart } = thinning
  let last = 0
  const isFarFromAll = ({ lat, lon }: GpsPoint) =>
    plan.slice(1, -1).every(({ JobLat, JobLon }) => distance(JobLat, JobLon, lat, lon, 'M') >= milesFromStops)
  return (point, visits) => {
    const isSoon = point.ts - last < minutesApart * MINUTE
    const isUnderWay = visits.every(({ left }) => left > 0)
    if (isSoon && point.speed > fasterThanMph && isUnderWay && isFarFromAll(point)) return false
    last = point.ts
    return true
  }
}

/** When he first left each radius around the day's first stop, by the track. */
export function replayRadius(route: Route, track: GpsPoint[], rules: StopRules): Route {
  const points = pointsBetween(track, rules.routeDay + 1, dayDelta(rules.routeDay, 1) - 1)
  if (points.length === 0 || route.length < 3) return route
  const until = (known = 0) => (known < points[0].ts ? known : 0)
  const { outside100Nautical, outsideNonCDL150Nautical } = route[1]
  const anew = withStop(route, 1, {
    outside100Nautical: until(outside100Nautical),
    outsideNonCDL150Nautical: until(outsideNonCDL150Nautical),
  })
  return points.reduce((measured, point) => measureRadius(measured, sampleOf(point), rules), anew)
}

const sampleOf = ({ ts, lat, lon, speed, accuracy }: GpsPoint): Sample => ({
  at: ts,
  lat,
  lon,
  speed: speed / MPS_TO_MPH,
  accuracy,
})
