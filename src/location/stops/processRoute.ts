// Moves the stops of a route day by one position. The live positions and the replay of a day both pass here.

import { HOUR, SECOND } from '../../core/text/units.ts'
import { NOT_LOCATION_BASED, type RouteItem } from '../../records/route/jobList.ts'
import { FindLocationInPolygon, isAtDoor, isDeparting, isInRange, milesBetween } from './geofences.ts'
import { measureRadius } from './shortHaulDistance.ts'
import type { Sample, StopRules } from './stopRules.ts'
import {
  areAllStopsComplete,
  areAnyStopsComplete,
  clearTravel,
  findArrival,
  findTravel,
  type Route,
  setItemArrive,
  setItemDepart,
  setItemStart,
  startNextActiveStop,
  stopReady,
  withStop,
} from './stopTimes.ts'

/** How many positions in a row showed the truck leave the stop at which it arrived then. */
export type Leaving = { arrivedAt: number; positions: number }

export const NOT_LEAVING: Leaving = { arrivedAt: 0, positions: 0 }

type Step = { route: Route; leaving: Leaving; goesOn?: boolean }

/** A single stray position ends no stay. */
const POSITIONS_TO_LEAVE = 2
/** Metres a second at which a truck counts as standing. */
const STANDING = 2
const LONG_BEFORE = 3 * HOUR
/** One position may end a stay, begin a drive and end it. */
const MOST_STEPS = 5

export function processRoute(
  route: Route,
  leaving: Leaving,
  sample: Sample,
  rules: StopRules,
): { route: Route; leaving: Leaving } {
  let step: Step = { route, leaving, goesOn: true }
  for (let count = 0; step.goesOn && count < MOST_STEPS; count++) {
    const begun = stayOn(begin(step.route, sample, rules), sample, rules)
    step = isOpen(begun, rules)
      ? move(begun, step.leaving, sample, rules)
      : { ...step, route: begun, goesOn: false }
  }
  return { route: measureRadius(step.route, sample, rules), leaving: step.leaving }
}

const RouteStarted = ([start]: Route, { isRouteLoaded }: StopRules) =>
  isRouteLoaded && start.ItemStart > 0 && start.ItemArrive > 0
const isRouteDone = (route: Route) => route.at(-1)!.ItemEnd > 0

const isOpen = (route: Route, rules: StopRules) =>
  RouteStarted(route, rules) && (rules.goesOnWhenDone || !isRouteDone(route))

/** The day's route begins where its first position finds the truck. */
function begin(route: Route, sample: Sample, rules: StopRules): Route {
  if (RouteStarted(route, rules)) return route
  const { at, lat, lon } = sample
  const arrived = setItemArrive(setItemStart(route, 0, at), 0, at, sample)
  const placed = withStop(arrived, 0, { JobLat: lat, JobLon: lon, StartJobLAT: lat, StartJobLONG: lon })
  return rules.isAgriculture ? setItemDepart(placed, 0, at) : placed
}

/** `at` may have been the carrier's, which counts whole seconds. */
const isThere = ({ ItemArrive, ItemDepart }: RouteItem, at: number) =>
  ItemArrive < at + SECOND && (!ItemDepart || ItemDepart > at)

/** Where the driver spent the night at yesterday's last stop, which is today's first one, he is still there or has left it unseen. */
function stayOn(route: Route, sample: Sample, rules: StopRules): Route {
  const { yesterdays } = rules
  if (!yesterdays || !isThere(yesterdays, sample.at) || route.length < 3) return route
  const first = route[1]
  if (first.JobID !== yesterdays.JobID || first.ItemArrive) return route
  const { ItemStart, ItemArrive } = yesterdays
  const stayed = withStop(route, 1, { ItemStart, ItemArrive })
  return isDeparting(first, sample, rules) ? setItemDepart(stayed, 1, sample.at) : stayed
}

function move(route: Route, leaving: Leaving, sample: Sample, rules: StopRules): Step {
  const here = findArrival(route)
  const byHand = here < 0 ? findTravel(route) : here + 1
  if (route[byHand] && isArrivedByHand(route[byHand], sample)) {
    const left = here < 0 ? route : setItemDepart(route, here, sample.at)
    return { route: arriveAt(left, byHand, sample), leaving: NOT_LEAVING, goesOn: true }
  }
  return here < 0
    ? lookForArrival(route, sample, rules)
    : lookForDeparture(route, here, leaving, sample, rules)
}

const isArrivedByHand = (stop: RouteItem, { at }: Sample) =>
  stopReady(stop) && stop.ForceArrive > 0 && stop.ForceArrive <= at

/** An arrival that the driver entered by hand counts, wherever his truck was. */
function arriveAt(route: Route, index: number, sample: Sample): Route {
  const started = setItemStart(route, index, sample.at)
  const { ForceArrive, ItemStart, JobLat: lat, JobLon: lon } = started[index]
  if (!ForceArrive || ForceArrive > sample.at) return setItemArrive(started, index, sample.at, sample)
  const inOrder = withStop(started, index, { ItemStart: Math.min(ItemStart, ForceArrive) })
  return setItemArrive(inOrder, index, ForceArrive, { lat, lon })
}

function lookForDeparture(
  route: Route,
  here: number,
  leaving: Leaving,
  sample: Sample,
  rules: StopRules,
): Step {
  const stop = route[here]
  if (stop.said?.ItemArrive && stop.ArriveLAT === null) {
    const { lat: ArriveLAT, lon: ArriveLONG } = sample
    return { route: withStop(route, here, { ArriveLAT, ArriveLONG }), leaving: NOT_LEAVING }
  }
  const isLeaving = isDeparting(stop, sample, rules)
  const isExact = sample.accuracy < rules.MAXIMUM_ACCURACY_TO_LEAVE_POLYGON
  const mayEnter = !isLeaving && isExact && stop.JobLocationBased !== NOT_LOCATION_BASED
  const entered = mayEnter ? FindLocationInPolygon(route, sample, stop.JobID) : 0
  if (!isLeaving && !entered) return { route, leaving: NOT_LEAVING }

  const positions = leaving.arrivedAt === stop.ItemArrive ? leaving.positions + 1 : 1
  if (positions < POSITIONS_TO_LEAVE) return { route, leaving: { arrivedAt: stop.ItemArrive, positions } }
  const left =
    here === route.length - 1 ? leaveEnd(route, sample) : leaveStop(route, here, entered, sample, rules)
  return { route: left, leaving: NOT_LEAVING, goesOn: true }
}

/** Before its time the driver was only passing by. */
function leaveEnd(route: Route, { at }: Sample): Route {
  const end = route.length - 1
  const { ItemStart, ScheduleDate } = route[end]
  if (at > ScheduleDate) return setItemDepart(route, end, at)
  return startNextActiveStop(reopen(route, end), ItemStart)
}

/** A done route stays done: its end keeps the departure. */
const reopen = (route: Route, index: number) => withStop(route, index, { ItemStart: 0, ItemArrive: 0 })

function leaveStop(route: Route, here: number, entered: number, sample: Sample, rules: StopRules): Route {
  const { at } = sample
  const open = reopen(route, route.length - 1)
  const { ItemStart, ItemArrive } = route[here]
  const stay = at - ItemArrive
  const isOnlyPassing = stay >= 0 && stay < rules.MAXIMUM_ARRIVAL_TIME
  if (here > 0 && (isOnlyPassing || isYesterdaysStay(route[here], at, rules)))
    return startNextActiveStop(clearTravel(open, here), ItemStart)

  // The clock was set back while the driver was there: nobody knows since when he was.
  const stayed =
    stay < 0 ? withStop(open, here, { ItemStart: Math.min(ItemStart, at), ItemArrive: at }) : open
  const left = setItemDepart(stayed, here, at)
  if (entered) return arriveAt(left, entered, sample)
  const going = startNextActiveStop(left, at, here)
  return rules.isAgriculture ? passNeighbour(going, sample, rules) : going
}

/** Who leaves in the night where he is due today will come back. */
function isYesterdaysStay(stop: RouteItem, at: number, { yesterdays }: StopRules): boolean {
  const { JobID, ItemArrive, routeDay, ScheduleDate, said } = stop
  const isSaid = said?.ItemArrive === ItemArrive
  const isSame = !isSaid && yesterdays?.JobID === JobID && isThere(yesterdays, ItemArrive)
  return (ItemArrive < routeDay || isSame) && at < ScheduleDate - LONG_BEFORE
}

/** Two sources on the same ground are one stop. */
function passNeighbour(route: Route, sample: Sample, rules: StopRules): Route {
  const next = findTravel(route)
  const isNear =
    next > 1 &&
    route[next - 1].ItemDepart > 0 &&
    milesBetween(route[next - 1], route[next]) <= rules.DISTANCE_FOR_DEPARTING2
  return isNear ? setItemDepart(arriveAt(route, next, sample), next, sample.at) : route
}

function lookForArrival(route: Route, sample: Sample, rules: StopRules): Step {
  const travelled = findTravel(route)
  if (travelled < 0) {
    const begun = startNextActiveStop(route, sample.at)
    return { route: begun, leaving: NOT_LEAVING, goesOn: begun !== route }
  }
  const isReached = (stop: RouteItem, index: number) =>
    index > 0 &&
    (!rules.isAgriculture || index === travelled || isAtDoor(stop, sample)) &&
    stopReady(stop) &&
    stop.ForceArrive <= sample.at &&
    isInRange(route, index, sample, rules)
  const reached = sample.speed > STANDING ? -1 : route.findIndex(isReached)
  return { route: reached < 0 ? route : arrive(route, reached, sample), leaving: NOT_LEAVING }
}

function arrive(route: Route, index: number, sample: Sample): Route {
  const { JobLocationBased, ScheduleDate } = route[index]
  const isDue = sample.at > ScheduleDate
  if (index < route.length - 1) {
    const waits = JobLocationBased === NOT_LOCATION_BASED && sample.at < ScheduleDate
    return waits ? route : arriveAt(route, index, sample)
  }
  if (isDue || areAllStopsComplete(route))
    return setItemDepart(arriveAt(route, index, sample), index, sample.at)
  return areAnyStopsComplete(route) ? arriveAt(route, index, sample) : route
}
