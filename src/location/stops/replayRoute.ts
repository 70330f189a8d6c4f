// Works the visits of a route day out anew, from the stored track.

import { distance } from '../../core/geometry.ts'
import { MINUTE, MPS_TO_MPH } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { pointsBetween } from '../../hos/track.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Visit } from '../../records/route/jobList.ts'
import { DRIVING_AWAY } from './geofences.ts'
import { begin, endLeftVisits, holds, isMeant, processRoute } from './processRoute.ts'
import { measureRadius } from './shortHaulDistance.ts'
import type { Sample, StopRules } from './stopRules.ts'
import { type Route, withStop } from './stopTimes.ts'
import { timesFrom } from './timesFrom.ts'
import { inOrder, type Visits } from './visits.ts'

/** On a fast road far from every stop, the replay skips points. */
export type Thinning = { fasterThanMph: number; milesFromStops: number; minutesApart: number }

type Day = StopRules & { thinning: Thinning }

type Moves = (visits: Visits, days: Route[]) => Visits
type Sees = (sample: Sample) => Moves
type Happened = { at: number; moves: Moves }

/** After so many positions, the replay pauses for the screen. */
const SLICE = 50

/**
 * All visits, with those of the day worked out anew. Undefined if the track has no point of the day. It takes a while: the driver
 * may arrive somewhere meanwhile, and then the caller must begin again.
 */
export async function replayRoute(
  recorded: Visits,
  plan: Route,
  track: GpsPoint[],
  day: Day,
): Promise<Visits | undefined> {
  const { routeDay } = day
  const midnight = dayDelta(routeDay, 1)
  // The point at midnight itself is a copy of an older position.
  const points = pointsBetween(track, routeDay + 1, midnight - 1)
  const [first] = points
  if (!first || plan.length === 0) return undefined

  // The track can't tell what happened before it begins: visits that had ended by then stay as they are.
  const isAsked = ({ came, left }: Visit) => came < midnight && (!left || left >= first.ts)
  const later = recorded.filter(({ came }) => came >= midnight)
  const earlier = recorded.filter(({ came }) => came < first.ts)
  let visits: Visits = earlier.map((visit) => (isAsked(visit) ? anew(visit) : visit))

  const dayAfter = pointsBetween(track, midnight + 1, dayDelta(routeDay, 2) - 1)
  const worksFrom = beginOfWork(points, recorded, day)
  const tells = thinned(plan, day)
  const leaves: Sees = (sample) => (seen, days) => endLeftVisits(seen, sample, { ...day, days })
  const look: Sees = (sample) => (seen, days) => {
    // Another phone saw the driver at a stop until later than this: he can't have arrived anywhere else.
    const isKnown = seen.some(({ left }) => left > sample.at)
    const canArrive = sample.at >= worksFrom && !isKnown
    const halt = recorded.find(
      ({ place, came, left }) => place === 'elsewhere' && came <= sample.at && (!left || sample.at <= left),
    )
    const meant = halt ? days.map((route) => route.filter((stop) => isMeant(halt, stop))) : days
    return processRoute(seen, sample, { ...day, canArrive, days: meant })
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

/** The visit as it was before it ended. One that the carrier told stays, and so does one without a length, like the route's end. */
const anew = (visit: Visit): Visit =>
  visit.by === 'carrier' || visit.left === visit.came ? visit : { ...visit, left: 0, awaySince: undefined }

/**
 * From when on the driver can arrive. The track has the truck at its place from midnight on, but the route begins only with his
 * work: when the live positions saw it begin, or when the truck first moves.
 */
function beginOfWork(points: GpsPoint[], recorded: Visits, { routeDay, ...rules }: StopRules): number {
  const { lat, lon } = points[0]
  const isAway = (point: GpsPoint) =>
    distance(lat, lon, point.lat, point.lon, 'M') >= rules.DISTANCE_FOR_DEPARTING
  const away = points.findIndex(isAway)
  const start = recorded.find((visit) => visit.place === 'start' && visit.routeDay === routeDay)
  return Math.min(start?.came ?? Infinity, points[Math.max(0, away - 1)].ts + (away < 0 ? Infinity : 0))
}

/**
 * The moments when a recorded visit began and ended. The track has a point every few minutes only; the live positions knew both
 * to the second, so the replay takes their moments over where the track agrees.
 */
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
    // The track has begun this visit already. What the driver said of it stays.
    return seen.map((other) => (other === held && place === held.place ? { ...held, saidLeft } : other))
  }
  // The visit ends at the recorded moment only if the next point is elsewhere. It takes two positions to leave, hence twice.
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

/** Finds by the track when the driver first left each short-haul radius around the day's first stop. */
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
