// Arrivals that the driver entered by hand in his log wait in `sendarrival` for the carrier.
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { QueueTable } from '../../core/queues.ts'
import { knownVisits, setVisits } from '../../location/stops/routeDay.ts'
import { hear } from '../../location/stops/visits.ts'
import { insertInto } from '../../platform/storage/database.ts'
import { type RouteItem, stopOf } from '../../records/route/jobList.ts'
import type { SendarrivalRow } from '../../records/rows/route/sendarrival.ts'
import { sendable } from '../../server/lists/localIDs.ts'
import { uploader, whereUnchanged } from '../../server/uploader.ts'
import { mergeRouteTimes } from './mergeRouteTimes.ts'
import { sendArrival } from './sendArrival.ts'

const arrivals = uploader<SendarrivalRow>({
  // Another driver's arrivals wait until he signs in on this phone again.
  async select() {
    const own = 'SELECT * FROM sendarrival WHERE peopleid = ? ORDER BY id'
    const rows = await db.read<SendarrivalRow>(own, [getPeopleID()])
    return sendable(rows, ({ jobid, routdetailid }) => [jobid, routdetailid])
  },
  send: (row) =>
    sendArrival({
      id: row.id,
      jobID: row.jobid,
      jobName: row.jobname,
      at: row.arrivaltime || null,
      routeID: row.routeid,
      routeDetailID: stopOf(row.routdetailid)?.RouteDetailID ?? row.routdetailid,
    }),
  async acknowledge(row, reply) {
    mergeRouteTimes(reply)
    enterArrival(row)
    return (await db.transact([whereUnchanged('DELETE FROM sendarrival', row)])).ok
  },
  failed: ({ why, detail }) => deviceLog(`[js] Failed to set arrival Server ${detail ?? why}`),
})

/** Makes a visit of an arrival that the driver entered by hand. It replaces the one that he had entered for this stop before. */
function enterArrival({ routdetailid, arrivaltime }: SendarrivalRow): void {
  const stop = stopOf(routdetailid ?? 0)
  if (!stop) return
  const { JobID, routeDay, ForceArrive } = stop
  const others = knownVisits().filter(({ place, came }) => place !== JobID || came !== ForceArrive)
  stop.ForceArrive = Number(arrivaltime)
  setVisits(hear(others, [{ ...stop, ItemArrive: stop.ForceArrive, ItemDepart: 0 }]), routeDay)
}

/** `at`: when the driver arrived; null removes what he had entered by hand. False if the phone couldn't store it. */
export async function queueArrival(stop: RouteItem, at: number | null): Promise<boolean> {
  const arrival = {
    peopleid: getPeopleID(),
    jobid: stop.JobID,
    arrivaltime: at,
    jobname: stop.JobName,
    routeid: stop.RouteID,
    routdetailid: stop.RouteDetailID,
  }
  return (await db.transact([insertInto('sendarrival', arrival)])).ok
}

export const uploadArrivals = () => arrivals.upload()

export const arrivalsQueue: QueueTable = {
  table: 'sendarrival',
  name: 'Arrivals',
  upload: uploadArrivals,
  holdsDriver: 'for a minute',
  localIDsIn: ['jobid', 'routdetailid'],
}
