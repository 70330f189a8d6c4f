// If the office hasn't planned a day, the app takes over the farms or the reporting location of the day before. When the office plans
// the day after all, those go again.
import { configText, storeSettings } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { MINUTE } from '../../core/text/units.ts'
import type { Visits } from '../../location/stops/visits.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { type CarriersIDs, isLocalID } from '../../server/lists/localIDs.ts'

/** So many are remembered. Older ones belong to days that are long over. */
const MOST = 100

/** The stops that the app took over, by the ids that the phone gave them. */
export const carriedOn = () => configText('CARRIED_ON_STOPS').split(',').filter(Boolean).map(Number)

/** Call it before the stop is made: an id without a stop does no harm. False if the phone couldn't store it. */
export const noteCarriedOn = (id: number): Promise<boolean> =>
  storeSettings({ CARRIED_ON_STOPS: [...carriedOn(), id].slice(-MOST).join(',') })

/**
 * Which of these sources must go, as the office has planned their day. One that the plan leaves out stays if the driver has been
 * there.
 */
export function needlessSources(
  sources: RouteItem[],
  carried: number[],
  replaced: CarriersIDs,
  visits: Visits,
) {
  const made = new Set(replaced.values())
  const planned = sources.filter(({ RouteDetailID: id }) => !isLocalID(id) && !made.has(id))
  const ids = new Set(carried.flatMap((id) => [id, replaced.get(id) ?? id]))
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

/** Whether the driver drove to the farm on that day, before he had a plan. Having stood there since midnight doesn't count. */
const hasLoaded = ({ routeDay, ItemStart, ItemArrive }: RouteItem) =>
  build.agriculture === 1 && ItemArrive > Math.max(ItemStart, routeDay) + MINUTE
