import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { jobList } from '../../records/route/jobList.ts'
import { waitingAssets, waitingLocations } from '../../server/lists/madeOnPhone.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { knownPlace, withRouteChanges } from './changes/withRouteChanges.ts'
import { replaceLocalIDs } from './replaceLocalIDs.ts'
import { openRouteChanges } from './upload/stopUpload.ts'

/** After a start: the stored lists may be a minute older than the end of the app. What the driver made since is in the queues. */
export async function bringBackMadeThings(): Promise<void> {
  const [locations, assets] = await Promise.all([waitingLocations(), waitingAssets()])
  const { activejobs, assetList } = referenceLists
  const missing = locations.filter(({ JobID }) => !activejobs.some((known) => known.JobID === JobID))
  if (missing.length > 0) setActivejobs([...activejobs, ...missing])
  assetList.push(...assets.filter(({ ID }) => !assetList.some((known) => known.ID === ID)))

  const changes = await openRouteChanges()
  if (changes.length > 0) setRouteDays(withRouteChanges(jobList.joblistAll, changes, knownPlace))
  await replaceLocalIDs()
}
