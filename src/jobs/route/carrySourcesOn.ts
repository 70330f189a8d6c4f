import { build } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { jobList, sourcesOf } from '../../records/route/jobList.ts'
import { updateMissingJobDays } from '../made/routeDays.ts'

/** The agriculture exemption goes on with yesterday's sources, until the driver settles today's himself. */
export async function carrySourcesOn(): Promise<void> {
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  if (!build.agriculture || jobList.enterCommodityList >= today) return
  if (sourcesOf(yesterday).length > 0) await updateMissingJobDays(yesterday, today)
}
