import { db } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { getCurrentJobID, getRouteDetailID, setCurrentJobID, setRouteDetailID } from '../../config/signIn.ts'
import { replaceIDsInLog } from '../../elog/wholeDays.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { replaceIDsInPapers } from '../../papers/replaceIDsInPapers.ts'
import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { jobList } from '../../records/route/jobList.ts'
import { type CarriersIDs, carriersIDIn, carriersIDs } from '../../server/lists/localIDs.ts'
import { setRouteDays } from '../route/dayLists.ts'

/**
 * Replaces the phone's ids of stops, locations and vehicles by the carrier's. Call it when the carrier has answered with an id, and
 * after a start, as the stored lists may be older than the answer.
 */
export async function replaceLocalIDs(): Promise<void> {
  const ids = await carriersIDs()
  if (ids.size === 0) return
  replaceInRoute(ids)
  replaceInLists(ids)
  replaceInJobClock(ids)
  await replaceIDsInPapers()
  if ((await db.read(IN_LOG)).length > 0) await replaceIDsInLog(ids)
}

const IN_LOG = `SELECT 1 FROM elog WHERE assetid IN (SELECT localid FROM ownids)
  OR inspectionassetid IN (SELECT localid FROM ownids) LIMIT 1`

/**
 * The entries without those that are there twice: the carrier's list has brought a thing under its new id while the phone still had
 * its own entry for it.
 */
function withoutTwins<Entry>(entries: Entry[], idOf: (entry: Entry) => number, ids: CarriersIDs): Entry[] {
  const listed = new Set(entries.map(idOf))
  return entries.filter((entry) => !listed.has(ids.get(idOf(entry)) ?? Number.NaN))
}

function replaceInRoute(ids: CarriersIDs): void {
  const { joblistAll } = jobList
  if (!joblistAll.some(({ JobID, RouteDetailID }) => ids.has(JobID) || ids.has(RouteDetailID))) return
  const items = withoutTwins(joblistAll, ({ RouteDetailID }) => RouteDetailID, ids)
  const carriersID = carriersIDIn(ids)
  for (const item of items)
    Object.assign(item, { JobID: carriersID(item.JobID), RouteDetailID: carriersID(item.RouteDetailID) })
  setVisits(
    knownVisits().map((visit) =>
      typeof visit.place === 'number'
        ? { ...visit, place: carriersID(visit.place), line: visit.line && carriersID(visit.line) }
        : visit,
    ),
  )
  setRouteDays(items)
}

function replaceInLists(ids: CarriersIDs): void {
  const carriersID = carriersIDIn(ids)
  const { activejobs, assetList } = referenceLists
  if (activejobs.some(({ JobID }) => ids.has(JobID))) {
    const jobs = withoutTwins(activejobs, ({ JobID }) => JobID, ids)
    setActivejobs(jobs.map((job) => ({ ...job, JobID: carriersID(job.JobID) })))
  }
  if (assetList.some(({ ID }) => ids.has(ID))) {
    const assets = withoutTwins(assetList, ({ ID }) => ID, ids)
    referenceLists.assetList = assets.map((asset) => ({ ...asset, ID: carriersID(asset.ID) }))
  }
}

function replaceInJobClock(ids: CarriersIDs): void {
  const [job, stop] = [getCurrentJobID(), getRouteDetailID()]
  if (!ids.has(job) && !ids.has(stop)) return
  const carriersID = carriersIDIn(ids)
  setCurrentJobID(carriersID(job))
  setRouteDetailID(carriersID(stop))
  void storeSettings({ JOB_ID: carriersID(job), ROUTEDETAIL_ID: carriersID(stop) })
}
