import { isConfigTrue } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { build, tuning } from '../core/build.ts'
import type { Folder } from '../core/folder.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { ownTimers } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { logChanged } from '../elog/changeDay.ts'
import { logUploadWanted } from '../elog/uploadWanted.ts'
import { sampleUploadWished } from '../engine/wishes.ts'
import { dayClocked } from '../recording/day/dayClock.ts'
import { dutyChosen } from '../recording/popup/dutyPopup.ts'
import { settingsApplied } from '../server/mobileSettings.ts'
import { uploadClockDay } from './clockDays.ts'
import { forgetLogJoined } from './log/firstDay.ts'
import { startGetEldTimerCnt } from './log/logDownload.ts'
import { uploadELD } from './log/logUpload.ts'
import { runBackgroundUpload, startUploadCycle } from './uploadCycle.ts'

const { after, every } = ownTimers()

/** The least time between two uploads of the log that a carrier can ask for. */
const SHORTEST_LOG_PERIOD = 5 * MINUTE

export default {
  listen: startUploads,
  start: () => notBuilt('startUploadEcu'),
  loops: [
    ['engine data', 10 * MINUTE, () => notBuilt('uploadEngineData')],
    ['send queue', 15 * SECOND, () => notBuilt('uploadSendQueue')],
    ['events', MINUTE, () => notBuilt('uploadEventData')],
  ],
  startWithDriver: startGetEldTimerCnt,
} satisfies Folder

/** Once a run: from now on everything leaves the phone by itself. */
export function startUploads(): void {
  after('first upload cycle', 5 * SECOND, () => {
    startUploadCycle()
    if (!isConfigTrue('SYNC_ON_START')) return
    after('upload at the start', tuning.g_BackgroundUpload_initial, () => void runBackgroundUpload())
  })
  every('log upload', 30 * MINUTE, () => void uploadELD('Every 30'))
  logUploadWanted.on(sendLog)
  logChanged.on(noteDroppedDay)
  sampleUploadWished.on(() => notBuilt('uploadEcuRecords'))
  dayClocked.on(sendClockDay)
  dutyChosen.on(() => after('upload cycle after a duty change', MINUTE, () => void runBackgroundUpload()))
  settingsApplied.on(({ uploadCycle, engineSamples, logUploadPeriod = 0 }) => {
    if (engineSamples) notBuilt('startUploadEcu')
    if (uploadCycle) startUploadCycle()
    if (build.liteVer || logUploadPeriod < SHORTEST_LOG_PERIOD) return
    every('log upload of the carrier', logUploadPeriod, () => void uploadELD('In Startup'))
  })
}

const sendLog = ({ source, batch }: { source: string; batch?: boolean }) => void uploadELD(source, { batch })

function noteDroppedDay({ rows }: { rows: unknown[] }): void {
  if (rows.length === 0) void forgetLogJoined(getPeopleID())
}

function sendClockDay(clocked: 'in' | 'out'): void {
  void uploadClockDay({ force: true })
  if (clocked === 'out')
    after('upload cycle after a clock-out', 10 * SECOND, () => void runBackgroundUpload())
}
