import { setToMidnightTz } from '../../../core/time/clock.ts'
import type { DaySummary } from '../../../records/log/eldSummaryObj.ts'
import type { RouteItem } from '../../../records/route/jobList.ts'
import type { UnscheduledstopRow } from '../../../records/rows/route/unscheduledstop.ts'
import { isLocalID } from '../../../server/lists/ownIDs.ts'

/**
 * `waits`: for the carrier's id of a location, or behind an earlier change of the same stop. `no route`: the carrier's
 * route of its day hasn't come.
 */
export type Standing = 'may go' | 'waits' | 'refused' | 'no route'

/** Where the carrier names its routes. */
export type Named = {
  items: RouteItem[]
  /** Of past days that the carrier sends no stops for. */
  summaries: Pick<DaySummary, 'RouteDay' | 'LogID'>[]
}

type Known = Named & {
  /** Ids of the phone's that the carrier replaces by its own. */
  underWay: ReadonlySet<number | null>
  /** By `fld5`. */
  refused: ReadonlySet<number>
}

/** How each of the waiting changes stands, in their order. */
export function standingsOf(rows: UnscheduledstopRow[], { underWay, refused, ...named }: Known): Standing[] {
  const byStop = new Map<number, Standing>()

  const standingOf = (row: UnscheduledstopRow): Standing => {
    if (refused.has(row.fld5)) return 'refused'
    const ahead = row.fld2 && byStop.get(row.fld2)
    if (ahead) return ahead === 'refused' ? 'refused' : 'waits'
    if (underWay.has(row.jobid)) return 'waits'
    return routeOf(row, named) === undefined ? 'no route' : 'may go'
  }

  return rows.map((row) => {
    const standing = standingOf(row)
    if (row.fld2) byStop.set(row.fld2, standing)
    return standing
  })
}

/** Where the phone had to name the route itself, the carrier's route of that day; undefined while there is none. */
export function routeOf(
  { routeid, stoptime }: UnscheduledstopRow,
  { items, summaries }: Named,
): number | null | undefined {
  if (!isLocalID(routeid)) return routeid
  const day = setToMidnightTz(stoptime)
  const held = items.find((item) => item.routeDay === day && !isLocalID(item.RouteID))
  return held?.RouteID ?? (summaries.find(({ RouteDay }) => RouteDay === day)?.LogID || undefined)
}

/**
 * A new stop that the carrier's route has already: the office planned the same for the day that the phone made meanwhile, or
 * its answer was lost.
 */
export const twinOf = ({ type, jobid, stoptime, fld2 }: UnscheduledstopRow, items: RouteItem[]) =>
  type === 'N' && isLocalID(fld2)
    ? items.find(
        ({ JobID, ScheduleDate, RouteDetailID }) =>
          JobID === jobid && ScheduleDate === stoptime && RouteDetailID > 0 && !isLocalID(RouteDetailID),
      )
    : undefined
