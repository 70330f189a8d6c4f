// Finds in the stored track what the live positions have missed: the phone was off, or without satellites.
import { MPS_TO_MPH } from '../../core/text/units.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { pointsBetween } from '../../hos/track.ts'
import type { Fix } from '../../platform/senses/position.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import type { Visit } from '../../records/route/jobList.ts'
import { milesApart } from './geofences.ts'
import { endLeftVisits, processRoute } from './processRoute.ts'
import { measureRadius } from './shortHaulDistance.ts'
import type { StopRules } from './stopRules.ts'
import { type Route, withStop } from './stopTimes.ts'
import { endOf, inOrder, isHalt, SOON, type Visits } from './visits.ts'

/**
 * All visits, with what the track adds to those of the day. `track`: the driver's, who leaves a
 * stop in whatever car. `ofTruck`: what his truck has of it.
 */
export function replayRoute(recorded: Visits, track: GpsPoint[], day: StopRules, ofTruck = track): Visits {
  const { routeDay, workDay } = day
  // The point at midnight itself is a copy of an older position.
  const points = pointsBetween(ofTruck, routeDay + 1, dayDelta(routeDay, 1) - 1)
  const rules = { ...day, isAtWork: false, workDay: Math.min(workDay, routeDay) }

  const hasBegun = recorded.some((visit) => visit.place === 'start' && visit.routeDay === routeDay)
  // The present day begins with a live position: the track after midnight may still be that of the night's work.
  const known = hasBegun || workDay <= routeDay ? recorded : [...recorded, ...beginOfWork(points, day)]
  /** A phone that is on again believes that the truck has just left. The engine device may have seen it leave before. */
  const ended = (visit: Visit) => {
    const way = pointsBetween(track, visit.came + 1, endOf(visit))
    const stood = way.findLastIndex((point) => milesApart(point, visit) < rules.DISTANCE_FOR_DEPARTING)
    const [seen] = way
      .slice(stood + 1)
      .reduce<Visits>(
        (before, point) => endLeftVisits(before, fixOf(point), rules),
        [{ ...visit, left: 0, awaySince: undefined }],
      )
    return seen.left && seen.left < endOf(visit) - SOON ? seen : visit
  }
  const present = known.map(ended)
  const halts = points.reduce<Visits>((seen, point) => processRoute(seen, fixOf(point), rules), []).map(ended)
  // Live positions knew to the second when a halt began and ended. What they saw, here or before a sign-out, the track doesn't change.
  const seen = present
    .filter((visit) => isHalt(visit) || visit.by === 'carrier')
    .map((visit) => ({ came: visit.came, until: endOf(visit) }))
  const isSeen = ({ came, left, awaySince = Infinity }: Visit) => {
    // The truck was there until then. Off duty, its driver may have left long before the next point.
    const until = points.findLast(({ ts }) => ts < (left || awaySince))?.ts ?? came
    return (
      seen.some((live) => live.came < came + SOON && came <= live.until) &&
      seen.some((live) => live.came <= until && until < live.until + SOON)
    )
  }
  return inOrder([...present, ...halts.filter((halt) => !isSeen(halt))])
}

/** The track has the truck at its place from midnight on. The route begins when it first moves. */
function beginOfWork(points: GpsPoint[], { routeDay, DISTANCE_FOR_DEPARTING }: StopRules): Visit[] {
  const away = points.findIndex((point) => milesApart(points[0], point) >= DISTANCE_FOR_DEPARTING)
  if (away < 0) return []
  const { ts, lat, lon } = points[away - 1]
  return [{ routeDay, place: 'start', by: 'track', came: ts, left: 0, lat, lon }]
}

/** Finds by the track when the driver first left each short-haul radius around the day's first stop. */
export function replayRadius(route: Route, track: GpsPoint[], rules: StopRules): Route {
  if (route.length < 3) return route
  const anew = withStop(route, 1, { outside100Nautical: 0, outsideNonCDL150Nautical: 0 })
  return pointsBetween(track, rules.routeDay + 1, dayDelta(rules.routeDay, 1) - 1).reduce(
    (measured, point) => measureRadius(measured, fixOf(point), rules),
    anew,
  )
}

const fixOf = ({ ts, lat, lon, speed, accuracy }: GpsPoint): Fix => ({
  at: ts,
  lat,
  lon,
  speedMetersPerSecond: speed / MPS_TO_MPH,
  accuracyMeters: accuracy,
})
