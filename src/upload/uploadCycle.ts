import { db } from '../config/db.ts'
import { checkResponseConnectionStatus, setConnectionStatus } from '../config/serverContact.ts'
import { getUserID, getUserKey } from '../config/signIn.ts'
import { releaseIoSixWifi } from '../core/bridges/engineWifi.ts'
import { tuning } from '../core/build.ts'
import { CHECK_PRIMARY } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { record } from '../core/record.ts'
import { checkConnection, connection } from '../core/screen/connection.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { updatePendingLocations } from '../elog/day/pendingLocations.ts'
import { uploadAssetLog } from '../inspection/assets/assetLogUpload.ts'
import { uploadPics } from '../inspection/pictures/pictureUpload.ts'
import { uploadSignature } from '../inspection/signature/signatureUpload.ts'
import { uploadJobRateLog } from '../jobs/billing/rateLog.ts'
import { uploadNewJob } from '../jobs/made/locations.ts'
import { uploadNewAssets } from '../jobs/made/upload/assetUpload.ts'
import { uploadUnscheduledStop } from '../jobs/made/upload/stopUpload.ts'
import { getJobs, type JobsWish } from '../jobs/sync/getJobs.ts'
import { uploadSendArrival } from '../jobs/times/arrivalQueue.ts'
import { getRouteTimes } from '../jobs/times/routeTimes.ts'
import { uploadRouteDetails } from '../jobs/vehicle/uploadRouteDetails.ts'
import { uploadManifestUpdate } from '../manifest/past/manifestRow.ts'
import { phone } from '../platform/phone.ts'
import { firmware } from '../records/engine/firmware.ts'
import { isDualCommunicationDevice } from '../server/hosts/dualCommunication.ts'
import { exchange } from '../server/request.ts'
import { uploadClockDay } from './clockDays.ts'
import { uploadEventData } from './engine/events.ts'
import { uploadEngineData } from './engine/transitions.ts'
import { uploadELD } from './log/logUpload.ts'
import { uploadSendQueue } from './sendQueue/sendQueue.ts'
import { uploadTicketQueue } from './sendQueue/tickets.ts'
import { updatePendingUpload } from './uploadGauge.ts'

const { after, cancel, every, isRunning } = ownTimers()

const CYCLE = 'upload cycle'

const state = record(() => ({ g_lastBackgroundProc: 0 }))

/**
 * Each queue with its tables, in the order in which they set off. A row goes when the carrier has it: an empty table has
 * nothing to send.
 */
const QUEUES: [upload: () => Promise<void>, ...tables: string[]][] = [
  [uploadNewAssets, 'newassets'],
  [uploadRouteDetails, 'routedetails'],
  [uploadManifestUpdate, 'manifestupdate'],
  [uploadUnscheduledStop, 'unscheduledstop'],
  [uploadNewJob, 'newjob'],
  [uploadSendArrival, 'sendarrival'],
  [uploadPics, 'picture'],
  [uploadSignature, 'signature'],
  [uploadAssetLog, 'assetlog', 'initodometer'],
  [uploadSendQueue, 'sendqueue'],
  [uploadTicketQueue, 'tickets'],
  [uploadJobRateLog, 'jobratelog'],
]

const FILLED = QUEUES.flatMap(([, ...tables]) => tables)
  .map((table) => `SELECT '${table}' AS name WHERE EXISTS (SELECT 1 FROM ${table})`)
  .join(' UNION ALL ')

/** Each guards itself, and none waits for another. Most minutes none of them holds anything: one question tells. */
async function uploadQueues(): Promise<void> {
  const filled = await db.tryRead<{ name: string }>(FILLED)
  const mayHold = (table: string) => !filled.ok || filled.value.some(({ name }) => name === table)
  for (const [upload, ...tables] of QUEUES) if (tables.some(mayHold)) void upload()
}

type Cycle = { force?: boolean; jobs?: JobsWish }

/**
 * Sends whatever waits on the phone, and asks for the job list 5 seconds later. Once a minute at most, unless it is
 * forced: then the log goes, too.
 */
export async function runBackgroundUpload({ force = false, jobs }: Cycle = {}): Promise<void> {
  void updatePendingUpload()
  void updatePendingLocations()
  if (!getUserID() || !getUserKey() || !checkConnection()) return
  // A clock that was set back must not halt the cycle until it has caught up.
  if (!force && Math.abs(Date.now() - state.g_lastBackgroundProc) < MINUTE) return
  state.g_lastBackgroundProc = Date.now()

  void phone.backgroundPosition?.sendQueued()
  // The engine device's new program goes up over that network.
  const isFree = !firmware.iOSixSocketDownloadInProcess
  if (isFree && connection.hasCellConnection && (await isDualCommunicationDevice())) void releaseIoSixWifi()
  void uploadQueues()
  void uploadEngineData()
  void uploadEventData()
  void getRouteTimes()
  if (force) void uploadELD('runBackgroundUpload')
  void probe()
  after('job list after an upload', 5 * SECOND, () => void getJobs(jobs))
  void uploadClockDay({ force })
}

/** Whether the server can be reached. */
async function probe(): Promise<void> {
  const reply = await exchange(CHECK_PRIMARY, {})
  if (!reply.ok) {
    deviceLog(`[js] Failed sending complete record to Server ${reply.detail ?? reply.why}`)
    setConnectionStatus(false)
    return
  }
  checkResponseConnectionStatus(reply.value)
  if (reply.value.R === '1') setConnectionStatus(true)
}

/** In place of the loop that runs. */
export const startUploadCycle = () =>
  every(CYCLE, tuning.g_BackgroundUpload, () => void runBackgroundUpload())

export const stopUploadCycle = () => cancel(CYCLE)
export const isUploadCycleRunning = () => isRunning(CYCLE)
