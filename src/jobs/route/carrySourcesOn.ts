import { build } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { AG_SOURCE, jobList } from '../../records/route/jobList.ts'
import { updateMissingJobDays } from '../made/routeDays.ts'

/** The agriculture exemption goes on with yesterday's sources, until the driver settles today's himself. */
export async function carrySourcesOn(): Promise<void> {
  const today = todayMidnight()
  const yesterday = dayDelta(today, -1)
  if (!build.agriculture || jobList.enterCommodityList >= today) return
  if (!hasSources(today) && hasSources(yesterday)) await updateMissingJobDays(yesterday, today)
}

const hasSources = (day: number) =>
  jobList.joblistAll.some((item) => item.routeDay === day && item.JobLocationBased === AG_SOURCE)
