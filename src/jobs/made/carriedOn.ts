// The sources and reporting locations that the app itself puts on a day that lacks them, as they were on the day before. The
// office may plan that day later: then they go.
import { configText, storeSettings } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import type { Visits } from '../../location/stops/visits.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { isLocalID, type OwnIDs } from '../../server/lists/ownIDs.ts'

/** The days of older ones are over. */
const MOST = 100

/** By the phone's ids. */
export const carriedOn = () => configText('CARRIED_ON_STOPS').split(',').filter(Boolean).map(Number)

/** Before the stop is made: an id that never comes to be does no harm. False when the phone couldn't store it. */
export const noteCarriedOn = (id: number): Promise<boolean> =>
  storeSettings({ CARRIED_ON_STOPS: [...carriedOn(), id].slice(-MOST).join(',') })

/** Of these sources, those whose place the office's plan takes. One that it leaves out is the driver's own if he has been there. */
export function needlessSources(sources: RouteItem[], carried: number[], own: OwnIDs, visits: Visits) {
  const made = new Set(own.values())
  const planned = sources.filter(({ RouteDetailID: id }) => !isLocalID(id) && !made.has(id))
  const ids = new Set(carried.flatMap((id) => [id, own.get(id) ?? id]))
  return sources.filter((source) => {
    const { RouteDetailID, routeDay, JobID } = source
    const plan = planned.filter((stop) => stop.routeDay === routeDay)
    const isLeftOut = !plan.some((stop) => stop.JobID === JobID)
    const isSaid = visits.some(
      (visit) => visit.by !== 'track' && visit.place === JobID && visit.routeDay === routeDay,
    )
    return ids.has(RouteDetailID) && plan.length > 0 && !(isLeftOut && (isSaid || hasLoaded(source)))
  })
}

/** He has driven there on that day, before he had a plan. Whoever stood there all night hasn't. */
const hasLoaded = ({ routeDay, ItemStart, ItemArrive }: RouteItem) =>
  build.agriculture === 1 && ItemArrive > Math.max(ItemStart, routeDay) + MINUTE
