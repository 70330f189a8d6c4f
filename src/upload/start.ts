/*
 * How the driver's records get to the carrier. Each kind of them has an `uploader`; the one of `engine/periodic.ts` is a good example.
 *
 * The log is sent by whole days. A day is sent as soon as one of its rows is new; the row's `uploaded` tells how much of it the server has
 * heard (`elog/rows/heard.ts`). The server replaces its day by the phone's. So if the driver may have worked on another phone, nothing is
 * sent before the server's copy has been joined to this phone's log (`elog/joinedLog.ts`).
 *
 * The answer to an upload may be the office's version of the day, and comes only once. If it got lost, the server's copy is fetched before
 * the day is sent again.
 */

import { watch } from 'vue'
import { isConfigTrue } from '../config/settings.ts'
import { build, tuning } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isEmptyObj } from '../core/values.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { sampleUploadWished } from '../engine/wishes.ts'
import { uploadAssetLog } from '../inspection/assets/assetLogUpload.ts'
import { assetRecordStored } from '../inspection/record/saveInspection.ts'
import { jobClocked } from '../jobs/clock/jobClock.ts'
import { logCopyWished } from '../jobs/sync/wishes.ts'
import { routeStored } from '../papers/saveRouteDetails.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dutyChosen } from '../recording/popup/dutyPopup.ts'
import { uploads } from '../records/carrier/uploads.ts'
import { areHoursKnown } from '../records/log/hoursLeft.ts'
import { routeData } from '../records/route/routeData.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { syncWanted } from '../server/syncWanted.ts'
import { clockDaysQueue, uploadClockDay } from './clockDays.ts'
import { uploadNewEvents } from './engine/events.ts'
import { startSampleUploads, uploadEngineSamples } from './engine/samples.ts'
import { uploadEngineData } from './engine/transitions.ts'
import { downloadLog, downloadUntilWhole } from './log/logDownload.ts'
import { correctHoursAtOffice, earlierDaysSent, uploadELD } from './log/logUpload.ts'
import { getAllManifest } from './manifestDownload.ts'
import { countSendQueue, sentLogsQueue, uploadSendQueue } from './sendQueue/sendQueue.ts'
import { ticketsQueue } from './sendQueue/tickets.ts'
import { syncNow } from './syncNow.ts'
import { runBackgroundUpload, startUploadCycle } from './uploadCycle.ts'

const { after, every } = ownTimers()

/** If a carrier asks for more frequent uploads of the log than this, it is ignored. */
const SHORTEST_LOG_PERIOD = 5 * MINUTE

export default {
  queues: [clockDaysQueue, sentLogsQueue, ticketsQueue],
  listen: startUploads,
  start: startSampleUploads,
  loops: [
    [10 * MINUTE, uploadEngineData],
    [15 * SECOND, () => uploads.sendQItems > 0 && uploadSendQueue()],
    [MINUTE, countSendQueue],
    [MINUTE, uploadNewEvents],
  ],
  startWithDriver() {
    downloadUntilWhole()
    after('manifests at the start', SECOND, getAllManifest)
  },
  driverLoops: [[30 * MINUTE, fetchLostManifests]],
} satisfies Folder

function fetchLostManifests(): void {
  if (isEmptyObj(routeData.manifest)) void getAllManifest()
}

/** Called once a run. From now on, everything is uploaded by itself. */
function startUploads(): void {
  after('first upload cycle', 5 * SECOND, () => {
    startUploadCycle()
    if (!isConfigTrue('SYNC_ON_START')) return
    after('upload at the start', tuning.firstUploadAfter, () => void runBackgroundUpload())
  })
  every('log upload', 30 * MINUTE, () => void uploadELD('Every 30'))
  logUploadWanted.on(sendLog)
  earlierDaysSent.on(() => void uploadSendQueue())
  logCopyWished.on(() => void downloadLog())
  syncWanted.on(syncNow)
  watch(areHoursKnown, (areKnown) => areKnown && correctHoursAtOffice())
  sampleUploadWished.on(() => void uploadEngineSamples({ force: true }))
  dayClocked.on(sendClockDay)
  jobClocked.on((way) =>
    after('upload cycle after a job', JOB_CYCLE_AFTER[way], () => void runBackgroundUpload({ force: true })),
  )
  routeStored.on(() => void uploadAssetLog())
  assetRecordStored.on(() => void uploadAssetLog())
  dutyChosen.on(() => after('upload cycle after a duty change', MINUTE, () => void runBackgroundUpload()))
  settingsApplied.on(({ uploadCycle, engineSamples, logUploadPeriod = 0 }) => {
    if (engineSamples) startSampleUploads()
    if (uploadCycle) startUploadCycle()
    if (build.liteVer || logUploadPeriod < SHORTEST_LOG_PERIOD) return
    every('log upload of the carrier', logUploadPeriod, () => void uploadELD('In Startup'))
  })
}

const sendLog = ({ source, batch }: { source: string; batch?: boolean }) => void uploadELD(source, { batch })

const JOB_CYCLE_AFTER = { in: 2 * SECOND, out: SECOND }

/** How long after the driver has clocked in or out an upload cycle runs. */
const CYCLES_AFTER = { in: [SECOND, 6.5 * SECOND], out: [10 * SECOND] }

function sendClockDay(clocked: 'in' | 'out'): void {
  void uploadClockDay({ force: true })
  for (const delay of CYCLES_AFTER[clocked])
    after(`upload cycle ${delay} ms after a clock-${clocked}`, delay, () => void runBackgroundUpload())
}
