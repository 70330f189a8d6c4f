import { db } from '../../config/db.ts'
import { renameVehicles } from '../../config/lookups/routeVehicle.ts'
import { storeSettings } from '../../config/settings.ts'
import { getCurrentJobID, getRouteDetailID, setCurrentJobID, setRouteDetailID } from '../../config/signIn.ts'
import { signal } from '../../core/signal.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { nameVehicles } from '../../elog/wholeDays.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { agreedSummaries, eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { jobList } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { setupJobListAll } from '../route/dayLists.ts'
import { saveRouteDetails } from '../vehicle/saveRouteDetails.ts'
import { type OwnIDs, ownIDs } from './ownIDs.ts'

/** The carrier may have heard of these past days under the phone's id of a vehicle. */
export const pastDaysNamed = signal<{ days: number[] }>()

/**
 * Stops, locations and vehicles that were made on the phone go by the carrier's ids from now on: after its answer, and
 * after a start on lists that were stored before it.
 */
export async function nameMadeThings(): Promise<void> {
  const ids = await ownIDs()
  if (ids.size === 0) return
  nameStops(ids)
  nameInCarriersLists(ids)
  nameInJobClock(ids)
  const days = pastDaysWith(ids)
  nameInSummaries(ids)
  if (nameInRoute(ids)) void saveRouteDetails()
  if (days.length > 0) pastDaysNamed.emit({ days })
  if ((await db.read(IN_LOG)).length > 0) await nameVehicles(ids)
}

const IN_LOG = `SELECT 1 FROM elog WHERE assetid IN (SELECT localid FROM ownids)
  OR inspectionassetid IN (SELECT localid FROM ownids) LIMIT 1`

const naming = (ids: OwnIDs) => (id: number) => ids.get(id) ?? id

/** The carrier's list may have brought what was made here already, while its answer to the phone was lost. */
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
  setupJobListAll(items)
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

const pastDaysWith = (ids: OwnIDs): number[] =>
  Object.values(routeData.manifest)
    .filter((day) => [day.RouteTracktorID, ...day.RouteTrailerID].some((id) => ids.has(id)))
    .map(({ RouteDay }) => RouteDay)
    .filter((day) => day < todayMidnight())

function nameInSummaries(ids: OwnIDs): void {
  const own = naming(ids)
  for (const day of [...eldSummaryObj.days, ...agreedSummaries.agreedDays]) {
    day.RouteTractorID = own(day.RouteTractorID)
    day.RouteTrailerID = day.RouteTrailerID.map(own)
    for (const inspection of day.Inspections) {
      inspection.AssetID = own(inspection.AssetID)
      if (inspection.AssetID2) inspection.AssetID2 = own(inspection.AssetID2)
    }
  }
}

/** Whether today's route has one of these vehicles. */
function nameInRoute(ids: OwnIDs): boolean {
  const own = naming(ids)
  const { routeTractorID, routeTrailerID, manifest } = routeData
  for (const day of Object.values(manifest)) {
    day.RouteTracktorID = own(day.RouteTracktorID)
    day.RouteTrailerID = day.RouteTrailerID.map(own)
  }
  renameVehicles(own)
  pairingReport.fobIDTruck = own(pairingReport.fobIDTruck)
  return ids.has(routeTractorID) || ids.has(routeTrailerID)
}
