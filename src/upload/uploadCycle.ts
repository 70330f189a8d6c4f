import { db } from '../config/db.ts'
import { getUserID, getUserKey } from '../config/signIn.ts'
import { tuning } from '../core/build.ts'
import { allQueues } from '../core/queues.ts'
import { record } from '../core/record.ts'
import { checkConnection, connection } from '../core/screen/connection.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isTooSoon } from '../core/time/timeSince.ts'
import { getJobs, type JobsWish } from '../jobs/sync/getJobs.ts'
import { fetchRouteTimes } from '../jobs/times/routeTimes.ts'
import { phone } from '../platform/phone.ts'
import { firmware } from '../records/engine/firmware.ts'
import { isDualCommunicationDevice } from '../server/hosts/dualCommunication.ts'
import { uploadEventData } from './engine/events.ts'
import { uploadEngineData } from './engine/transitions.ts'
import { uploadELD } from './log/logUpload.ts'
import { updatePendingUpload } from './uploadGauge.ts'

const { after, cancel, every, isRunning } = ownTimers()

const CYCLE = 'upload cycle'

const state = record(() => ({ lastRunAt: 0 }))

/** Sends all queues at the same time. Usually all of them are empty: a single query finds those that aren't. */
async function uploadQueues(force: boolean): Promise<void> {
  const filled = await db.tryRead<{ name: string }>(
    allQueues()
      .map(({ table }) => `SELECT '${table}' AS name WHERE EXISTS (SELECT 1 FROM ${table})`)
      .join(' UNION ALL '),
  )
  const mayHold = (table: string) => !filled.ok || filled.value.some(({ name }) => name === table)
  for (const { table, upload } of allQueues()) if (mayHold(table)) void upload({ force })
}

type Cycle = { force?: boolean; jobs?: JobsWish }

/**
 * Sends everything that waits on the phone except the log, which `force` adds. Five seconds later it asks for the job list, whose answer
 * also shows that the server can be reached. Runs once a minute at most, unless it is forced.
 */
export async function runBackgroundUpload({ force = false, jobs }: Cycle = {}): Promise<void> {
  void updatePendingUpload()
  if (!getUserID() || !getUserKey() || !checkConnection()) return
  if (!force && isTooSoon(state.lastRunAt, MINUTE)) return
  state.lastRunAt = Date.now()

  void phone.backgroundPosition?.sendQueued()
  // While the engine device gets new firmware, the phone must stay on the device's Wi-Fi.
  const isFree = !firmware.webUploadBegunAt
  if (isFree && connection.hasCellConnection && (await isDualCommunicationDevice()))
    void phone.networkBinder?.release()
  void uploadQueues(force)
  void uploadEngineData()
  void uploadEventData()
  void fetchRouteTimes()
  if (force) void uploadELD('runBackgroundUpload')
  after('job list after an upload', 5 * SECOND, () => void getJobs(jobs))
}

/** Begins the loop anew, with the period that is set now. */
export const startUploadCycle = () => every(CYCLE, tuning.uploadPeriod, () => void runBackgroundUpload())

export const stopUploadCycle = () => cancel(CYCLE)
export const isUploadCycleRunning = () => isRunning(CYCLE)
