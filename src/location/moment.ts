// What the driver photographs, signs, buys, inspects or repairs keeps the moment in which he did it. Whoever stores, sends or carries it on
// takes this stamp, and doesn't ask the phone where it is by then.
import { reactive, watch } from 'vue'
import { jobList, type RouteItem, stopOf } from '../records/route/jobList.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../records/route/routeData.ts'
import { findTown } from './track/lastTown.ts'

export type Moment = {
  at: number
  lat: number
  lon: number
  city: string
  state: string
  /** The route's truck; 0 for none. */
  truck: number
  /** The truck's, in miles; 0 if unknown. */
  odometer: number
}

const placeNow = () => {
  const { lat, lon, city, state } = lastPosition
  return { lat, lon, city, state }
}

export const momentNow = (): Moment => ({
  at: Date.now(),
  ...placeNow(),
  truck: routeData.routeTractorID,
  odometer: getCurrentOdometer() ?? 0,
})

/**
 * The moment of a record that names its town, and that the driver writes for a while. The phone may know only the last town on the way: the
 * right one follows. If it has no position yet, the first one counts.
 */
export function momentInTown(): Moment {
  const moment = reactive(momentNow())
  async function nameTown(): Promise<void> {
    const found = await findTown()
    if (found) Object.assign(moment, { city: found.city.trim(), state: found.state.trim() })
  }
  if (hasPlace()) void nameTown()
  else
    watch(
      hasPlace,
      () => {
        Object.assign(moment, placeNow())
        void nameTown()
      },
      { once: true },
    )
  return moment
}

const hasPlace = () => lastPosition.lat !== 0 || lastPosition.lon !== 0

/** A stop as a record names it: by its place and day. `turn` counts the stops at one place on one day, from 0. */
export type NamedStop = Pick<RouteItem, 'RouteDetailID' | 'JobID' | 'routeDay'> & { turn: number }

const stopsAt = ({ JobID, routeDay }: Pick<RouteItem, 'JobID' | 'routeDay'>) =>
  jobList.joblistAll.filter((item) => item.JobID === JobID && item.routeDay === routeDay)

export const nameStop = (stop: RouteItem): NamedStop => ({
  RouteDetailID: stop.RouteDetailID,
  JobID: stop.JobID,
  routeDay: stop.routeDay,
  turn: stopsAt(stop).findIndex(({ RouteDetailID }) => RouteDetailID === stop.RouteDetailID),
})

/** The stop that a record names. When the office plans the day anew, the same stop may get another id. */
export const stopNamed = (named: NamedStop): RouteItem | undefined =>
  stopOf(named.RouteDetailID) ?? stopsAt(named)[named.turn] ?? stopsAt(named).at(-1)
