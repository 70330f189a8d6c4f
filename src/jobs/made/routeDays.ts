import { build } from '../../core/build.ts'
import { dayDelta } from '../../core/clock.ts'
import { notBuilt } from '../../core/notBuilt.ts'

/** Each log day has a route of its own. Today's begins as yesterday's ended. */
export async function beginRouteDay(today: number): Promise<void> {
  if (build.server40) await createMissingJobDays()
  else await updateMissingJobDays(dayDelta(today, -1), today)
  notBuilt('saveRouteDetails')
}

/** Resolves when every day up to today has its route. */
export async function createMissingJobDays(): Promise<void> {
  notBuilt('createMissingJobDays')
}

/** Makes the route day `to` from the one of `from`. */
export async function updateMissingJobDays(_from: number, _to: number): Promise<void> {
  notBuilt('updateMissingJobDays')
}

/** The working day is over: the route's last stop gets the times that it lacks, and no job stays open. */
export function endRouteDay(): void {
  notBuilt('endRouteDay')
}
