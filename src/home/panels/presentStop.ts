import { twoWeeksAgo } from '../../core/time/clock.ts'
import { isArrived } from '../../location/stops/stopTimes.ts'
import { jobList } from '../../records/route/jobList.ts'

/** Where the driver stands, maybe since Friday. An older stop that nobody has left is one whose departure the carrier never heard. */
export const presentStop = () =>
  jobList.joblistAll.findLast((item) => item.JobID !== 0 && item.routeDay >= twoWeeksAgo() && isArrived(item))
