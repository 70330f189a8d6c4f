import { setToMidnightTz } from '../../../core/time/clock.ts'
import type { DaySummary } from '../../../records/log/eldSummaryObj.ts'
import type { RouteItem } from '../../../records/route/jobList.ts'
import { NEW_STOP } from '../../../records/rows/route/unscheduledstop.ts'
import { isLocalID } from '../../../server/lists/localIDs.ts'
import type { WaitingChange } from './routeChanges.ts'

/**
 * Whether a change can be sent. `waits`: its location has no id of the carrier's yet, or an earlier change of the same stop comes
 * first. `no route`: the carrier's route of that day hasn't come.
 */
export type Standing = 'may go' | 'waits' | 'refused' | 'no route'

/** What the phone holds of the carrier's routes: their ids stand in it. */
export type Named = {
  items: RouteItem[]
  /** The summaries of past days for which the carrier sends no stops. */
  summaries: Pick<DaySummary, 'RouteDay' | 'LogID'>[]
}

type Known = Named & {
  /** Ids of the phone's for which the carrier hasn't answered with its own yet. */
  underWay: ReadonlySet<number | null>
  refused: ReadonlySet<number>
}

export function standingsOf(waiting: WaitingChange[], { underWay, refused, ...named }: Known): Standing[] {
  const byStop = new Map<number, Standing>()

  const standingOf = (change: WaitingChange): Standing => {
    if (refused.has(change.queuedAt)) return 'refused'
    const ahead = change.stopID && byStop.get(change.stopID)
    if (ahead) return ahead === 'refused' ? 'refused' : 'waits'
    if (underWay.has(change.jobid)) return 'waits'
    return routeOf(change, named) === undefined ? 'no route' : 'may go'
  }

  return waiting.map((change) => {
    const standing = standingOf(change)
    if (change.stopID) byStop.set(change.stopID, standing)
    return standing
  })
}

/** The carrier's id of the change's route. If the phone made that route: the carrier's of the same day, undefined until it comes. */
export function routeOf(
  { routeid, stoptime }: WaitingChange,
  { items, summaries }: Named,
): number | null | undefined {
  if (!isLocalID(routeid)) return routeid
  const day = setToMidnightTz(stoptime)
  const held = items.find((item) => item.routeDay === day && !isLocalID(item.RouteID))
  return held?.RouteID ?? (summaries.find(({ RouteDay }) => RouteDay === day)?.LogID || undefined)
}

/**
 * The same stop on the carrier's route, if a change adds one that is there already: the office has planned it, too, or the carrier
 * took the change and its answer was lost.
 */
export const twinOf = ({ type, jobid, stoptime, stopID }: WaitingChange, items: RouteItem[]) =>
  type === NEW_STOP && isLocalID(stopID)
    ? items.find(
        ({ JobID, ScheduleDate, RouteDetailID }) =>
          JobID === jobid && ScheduleDate === stoptime && RouteDetailID > 0 && !isLocalID(RouteDetailID),
      )
    : undefined
