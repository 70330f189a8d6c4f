import { db } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { getCurrentJobID, getRouteDetailID, setCurrentJobID, setRouteDetailID } from '../../config/signIn.ts'
import { nameVehicles } from '../../elog/wholeDays.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { nameInPapers } from '../../papers/nameInPapers.ts'
import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { jobList } from '../../records/route/jobList.ts'
import { type OwnIDs, ownIDs } from '../../server/lists/ownIDs.ts'
import { setRouteDays } from '../route/dayLists.ts'

/**
 * Replaces the phone's ids of stops, locations and vehicles by the carrier's. Call it when the carrier has answered with an id, and
 * after a start, as the stored lists may be older than the answer.
 */
export async function nameMadeThings(): Promise<void> {
  const ids = await ownIDs()
  if (ids.size === 0) return
  nameStops(ids)
  nameInCarriersLists(ids)
  nameInJobClock(ids)
  await nameInPapers()
  if ((await db.read(IN_LOG)).length > 0) await nameVehicles(ids)
}

const IN_LOG = `SELECT 1 FROM elog WHERE assetid IN (SELECT localid FROM ownids)
  OR inspectionassetid IN (SELECT localid FROM ownids) LIMIT 1`

const naming = (ids: OwnIDs) => (id: number) => ids.get(id) ?? id

/**
 * The entries without those that are there twice: the carrier's list has brought a thing under its new id while the phone still had
 * its own entry for it.
 */
function withoutTwins<Entry>(entries: Entry[], idOf: (entry: Entry) => number, ids: OwnIDs): Entry[] {
  const listed = new Set(entries.map(idOf))
  return entries.filter((entry) => !listed.has(ids.get(idOf(entry)) ?? Number.NaN))
}

function nameStops(ids: OwnIDs): void {
  const { joblistAll } = jobList
  if (!joblistAll.some(({ JobID, RouteDetailID }) => ids.has(JobID) || ids.has(RouteDetailID))) return
  const items = withoutTwins(joblistAll, ({ RouteDetailID }) => RouteDetailID, ids)
  const own = naming(ids)
  for (const item of items)
    Object.assign(item, { JobID: own(item.JobID), RouteDetailID: own(item.RouteDetailID) })
  setVisits(
    knownVisits().map((visit) =>
      typeof visit.place === 'number' ? { ...visit, place: own(visit.place) } : visit,
    ),
  )
  setRouteDays(items)
}

function nameInCarriersLists(ids: OwnIDs): void {
  const own = naming(ids)
  const { activejobs, assetList } = referenceLists
  if (activejobs.some(({ JobID }) => ids.has(JobID))) {
    const jobs = withoutTwins(activejobs, ({ JobID }) => JobID, ids)
    setActivejobs(jobs.map((job) => ({ ...job, JobID: own(job.JobID) })))
  }
  if (assetList.some(({ ID }) => ids.has(ID))) {
    const assets = withoutTwins(assetList, ({ ID }) => ID, ids)
    referenceLists.assetList = assets.map((asset) => ({ ...asset, ID: own(asset.ID) }))
  }
}

function nameInJobClock(ids: OwnIDs): void {
  const [job, stop] = [getCurrentJobID(), getRouteDetailID()]
  if (!ids.has(job) && !ids.has(stop)) return
  const own = naming(ids)
  setCurrentJobID(own(job))
  setRouteDetailID(own(stop))
  void storeSettings({ JOB_ID: own(job), ROUTEDETAIL_ID: own(stop) })
}
