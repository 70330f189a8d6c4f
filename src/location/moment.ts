// What the driver photographs, signs, buys, inspects or repairs keeps the moment in which he did it. Whoever stores, sends or carries it on
// takes this stamp, and doesn't ask the phone where it is by then.
import { watch } from 'vue'
import { nameLocation } from '../places/locationText.ts'
import { jobList, type RouteItem, stopOf } from '../records/route/jobList.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../records/route/routeData.ts'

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
 * For a record that names its town, and that the driver writes for a while. The phone may have known only the last town on the way: the right
 * one follows. If it had no position yet, the first one counts.
 */
export async function findPlace(moment: Moment): Promise<void> {
  if (isSomewhere(moment)) {
    const { city, state } = await nameLocation(moment.lat, moment.lon)
    Object.assign(moment, { city: city.trim(), state: state.trim() })
  } else
    watch(
      () => isSomewhere(lastPosition),
      () => void findPlace(Object.assign(moment, placeNow())),
      { once: true },
    )
}

const isSomewhere = ({ lat, lon }: Pick<Moment, 'lat' | 'lon'>) => lat !== 0 || lon !== 0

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
