/*
 * Stores locations that the driver adds and sends them to the carrier, which answers with an id of
 * its own. `queueLocation` writes the row; the uploader reads the signed-in person's rows, sends
 * them and hands the answer to `acknowledge`, which deletes the row and stores the new id. Once a
 * location is acknowledged, the route changes are uploaded and the active jobs fetched again.
 */
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { ADD_NEW_JOB } from '../../../core/commands.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import type { QueueTable } from '../../../core/queues.ts'
import { jobListWanted } from '../../../location/post/postReply.ts'
import type { Location } from '../../../records/carrier/referenceLists.ts'
import type { NewjobRow } from '../../../records/rows/route/newjob.ts'
import { getActiveJobs } from '../../../server/lists/companyLists.ts'
import { noteRefusal, readCarriersID, storeCarriersID } from '../../../server/lists/localIDs.ts'
import { OWN_LOCATIONS } from '../../../server/lists/madeOnPhone.ts'
import { whole } from '../../../server/reader.ts'
import { type Reply, request } from '../../../server/request.ts'
import { uploader, whereUnchanged } from '../../../server/uploader.ts'
import { replaceLocalIDs } from '../replaceLocalIDs.ts'
import { uploadRouteChanges } from './stopUpload.ts'

/**
 * The placeholders are filled by position: the person's id, the eight values of `place`, then
 * description and commodity type. A new column needs its value at the same position in
 * `queueLocation`.
 */
const INSERT = `INSERT INTO newjob
  (peopleid, jobid, jobname, lat, lon, address, city, state, zip, jobdescription, commoditytype)
  VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`

/** False if the phone couldn't store it. */
export async function queueLocation(job: Location): Promise<boolean> {
  const { JobID, JobName, JobLat, JobLon, JobAddress, JobCity, JobState, JobZipcode } = job
  const place = [JobID, JobName, JobLat, JobLon, JobAddress, JobCity, JobState, JobZipcode]
  deviceLog(`Add New Job ${place}`)
  return (await db.write(INSERT, [getPeopleID(), ...place, job.JobDescription, job.CommodityType])).ok
}

const locations = uploader<NewjobRow>({
  select: () => db.read<NewjobRow>(OWN_LOCATIONS, [getPeopleID()]),
  send: (row) => request(ADD_NEW_JOB, fieldsOf(row)),
  acknowledge,
  failed({ why, detail }, { jobid }) {
    deviceLog(`Failed sending newjob complete record ${jobid}: ${detail || why}`)
    if (why === 'refused') noteRefusal(jobid)
  },
  // Returns false either way; the count decides whether there are new ids that stops could use.
  goesOn({ acknowledged }) {
    if (acknowledged === 0) return false
    // Stops at these locations have waited for their ids.
    void uploadRouteChanges()
    jobListWanted.emit()
    void getActiveJobs()
    return false
  },
})

export const uploadLocations = () => locations.upload()

export const newLocationsQueue: QueueTable = {
  table: 'newjob',
  name: 'New locations',
  upload: uploadLocations,
  holdsDriver: 'for a minute',
}

const fieldsOf = (row: NewjobRow): Reply => ({
  JOBID: row.jobid,
  JOBNAME: row.jobname,
  JOBDESCRIPTION: row.jobdescription,
  COMMODITYTYPE: row.commoditytype,
  LAT: row.lat,
  LON: row.lon,
  ADDRESS: row.address,
  CITY: row.city,
  STATE: row.state,
  ZIP: row.zip,
})

async function acknowledge(row: NewjobRow, { JOBID, NEWJOBID }: Reply): Promise<boolean> {
  const carriersID = readCarriersID(NEWJOBID)
  // JOBID must echo the id that was sent. Otherwise the carrier's id could be stored for the wrong
  // location.
  if (carriersID === undefined || whole(JOBID) !== row.jobid) return false
  const stored = await db.transact([
    whereUnchanged('DELETE FROM newjob', row),
    ...storeCarriersID(row.jobid, carriersID),
  ])
  if (!stored.ok) return false
  deviceLog('newjob DELETE Complete - Sent newjob saved')
  // Awaited before the row counts as acknowledged, so that the route upload started by `goesOn`
  // finds the ids replaced.
  await replaceLocalIDs()
  return true
}
