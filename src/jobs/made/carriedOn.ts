// The sources and reporting locations that the app itself puts on a day that lacks them, as they were on the day before. The
// office may plan that day later: then they go.
import { configText, storeSettings } from '../../config/settings.ts'
import type { RouteItem } from '../../records/route/jobList.ts'
import { isLocalID, type OwnIDs } from './ownIDs.ts'

/** The days of older ones are over. */
const MOST = 100

/** By the phone's ids. */
export const carriedOn = () => configText('CARRIED_ON_STOPS').split(',').filter(Boolean).map(Number)

/** Before the stop is made: an id that never comes to be does no harm. False when the phone couldn't store it. */
export const noteCarriedOn = (id: number): Promise<boolean> =>
  storeSettings({ CARRIED_ON_STOPS: [...carriedOn(), id].slice(-MOST).join(',') })

/** Of these sources, those on days that the office has planned itself. What the driver has said of one makes it his own. */
export function needlessSources(sources: RouteItem[], carried: number[], own: OwnIDs): RouteItem[] {
  const made = new Set(own.values())
  const planned = new Set(
    sources
      .filter(({ RouteDetailID: id }) => !isLocalID(id) && !made.has(id))
      .map(({ routeDay }) => routeDay),
  )
  const ids = new Set(carried.flatMap((id) => [id, own.get(id) ?? id]))
  return sources.filter(
    ({ RouteDetailID, routeDay, ForceArrive, said }) =>
      ids.has(RouteDetailID) && planned.has(routeDay) && !ForceArrive && !said,
  )
}
