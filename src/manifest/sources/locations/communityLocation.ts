/*
 * Copies a location under a new local id and the driver's own company, once he has agreed. The
 * copy is queued for upload first and enters the list on the phone only after that, so a failure
 * leaves both the list and the page as they were.
 */
import { getCompanyID } from '../../../config/signIn.ts'
import { build } from '../../../core/build.ts'
import { closePage } from '../../../core/screen/pages/pageStack.ts'
import { confirmMessage } from '../../../core/screen/prompts/messages.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { text } from '../../../i18n/text.ts'
import { queueLocation, uploadLocations } from '../../../jobs/made/upload/locationUpload.ts'
import { tellNotStored } from '../../../jobs/tellNotStored.ts'
import { type Location, referenceLists, setActivejobs } from '../../../records/carrier/referenceLists.ts'
import { newLocalID } from '../../../server/lists/localIDs.ts'

/** Another carrier's location becomes one of the driver's own carrier, too. */
export async function createFromCommunity(location: Location): Promise<void> {
  const name = location.JobName.toUpperCase()
  const [what, title] = build.agriculture
    ? ['Commodity Source', 'ADD COMMODITY SOURCE']
    : ['Reporting Location', 'ADD REPORTING LOCATION']
  const question = text('Do you want to add the {0}, {1}, to your list?', text(what), name)
  // 1 is the first button, Yes.
  if ((await confirmMessage(question, title, ['Yes', 'No'])) !== 1) return

  await saveEldEdits(`Adding ${name} from community list`, { type: AUDIT_NOTE })
  const JobID = await newLocalID()
  const own = { ...location, JobID: JobID ?? 0, CompanyID: getCompanyID() }
  // The server expects the word NULL for no type.
  const CommodityType = own.CommodityType || 'NULL'
  // Without an id nothing is queued, so the 0 above never gets out. The queued copy carries the
  // word NULL, while the list below gets `own` with its type unchanged.
  if (!JobID || !(await queueLocation({ ...own, CommodityType }))) return void tellNotStored()
  // Swaps the entry in its place, found by its former id, so the location isn't listed twice.
  setActivejobs(referenceLists.activejobs.map((other) => (other.JobID === location.JobID ? own : other)))
  void uploadLocations()
  await closePage('newunscheduledstop')
}
