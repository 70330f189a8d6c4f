import { notBuilt } from '../../core/notBuilt.ts'
import { jobList, type RouteItem } from '../../records/route/jobList.ts'

/** The one writer of the route days: puts `items` in order, gives days without stops their first and last item, and derives the other lists. */
export function setupJobListAll(_items: RouteItem[] = jobList.joblistAll): void {
  notBuilt('setupJobListAll')
}

/** Chooses the day that the home page shows. */
export function setupTodayList(): void {
  notBuilt('setupTodayList')
}
