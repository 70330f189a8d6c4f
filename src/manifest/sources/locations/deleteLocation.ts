/*
 * Deletes a location in a fixed order: ask, queue the deletion, write the audit note, then shorten
 * the list. Queueing comes before the rest because it can fail, and then neither note nor list may
 * claim a deletion.
 */
import { storeJobState } from '../../../config/snapshot/storeJobState.ts'
import { confirmMessage } from '../../../core/screen/prompts/messages.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { queueRouteChanges } from '../../../jobs/made/changes/routeChanges.ts'
import { uploadRouteChanges } from '../../../jobs/made/upload/stopUpload.ts'
import { tellNotStored } from '../../../jobs/tellNotStored.ts'
import { referenceLists, setActivejobs } from '../../../records/carrier/referenceLists.ts'
import { LOCATION_DELETED } from '../../../records/rows/route/unscheduledstop.ts'

const QUESTION = 'Are you sure you want to delete this location from the master list?'

/**
 * Takes a location off the carrier's list, on this phone at once. False if the driver says no or nothing could be
 * stored.
 */
export async function deleteLocation(JobID: number, note: string): Promise<boolean> {
  if ((await confirmMessage(QUESTION, 'DELETE LOCATION', ['Yes', 'No'])) !== 1) return false
  const deletion = { jobid: JobID, routeid: -1, stoptime: Date.now(), lat: 0, lon: 0, deletesLocation: true }
  // The deletion travels as a route change, in the same queue as those of stops.
  if (!(await queueRouteChanges([{ type: LOCATION_DELETED, ...deletion }]))) {
    tellNotStored()
    return false
  }
  await saveEldEdits(note, { type: AUDIT_NOTE })
  setActivejobs(referenceLists.activejobs.filter((location) => location.JobID !== JobID))
  void storeJobState()
  // Not awaited: true means that the deletion is queued, not that the server has it.
  void uploadRouteChanges()
  return true
}
