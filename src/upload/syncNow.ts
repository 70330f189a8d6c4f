import { getGPSStatus } from '../config/serverContact.ts'
import { isConfigTrue } from '../config/settings.ts'
import { build, tuning } from '../core/build.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { showMessage } from '../core/screen/messages.ts'
import { after, every } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { logUploadWanted } from '../elog/logUpload.ts'
import { appState } from '../records/appState.ts'
import { loadMobileSettings, settingsApplied } from '../server/mobileSettings.ts'
import { uploadELD } from './logUpload.ts'
import {
  isUploadCycleRunning,
  runBackgroundUpload,
  startUploadCycle,
  stopUploadCycle,
} from './uploadCycle.ts'

const LOCATION_OFF =
  'Your Locations Services seem to be disable. Please re-enable them in the device settings.'

/** `quiet`: nothing is shown. `force`: the log goes, too. `logout`: the driver leaves, and only sends. */
type Sync = { quiet?: boolean; force?: boolean; logout?: boolean }

/** Brings phone and server to the same state now, and begins the wait for the next upload anew. */
export function syncNow({ quiet, force, logout }: Sync = {}): void {
  if (!appState.memorySnapShotLoaded) return
  if (!logout) void loadMobileSettings()
  if (!quiet && getGPSStatus()) void showMessage(LOCATION_OFF, 'Location Services', 'Close')
  if (!isUploadCycleRunning()) return

  stopUploadCycle()
  void runBackgroundUpload({ force })
  after('upload cycle after a sync', 5 * SECOND, () => {
    startUploadCycle()
    if (!logout) notBuilt('getAllManifest')
  })
}

/** The least time between two uploads of the log that a carrier can ask for. */
const SHORTEST_LOG_PERIOD = 5 * MINUTE

/** Once a run: from now on everything leaves the phone by itself. */
export function startUploads(): void {
  after('first upload cycle', 5 * SECOND, () => {
    startUploadCycle()
    if (!isConfigTrue('SYNC_ON_START')) return
    after('upload at the start', tuning.g_BackgroundUpload_initial, () => void runBackgroundUpload())
  })
  every('log upload', 30 * MINUTE, () => void uploadELD('Every 30'))
  logUploadWanted.on(({ source, batch }) => void uploadELD(source, { batch }))
  settingsApplied.on(({ uploadCycle, logUploadPeriod = 0 }) => {
    if (uploadCycle) startUploadCycle()
    if (build.liteVer || logUploadPeriod < SHORTEST_LOG_PERIOD) return
    every('log upload of the carrier', logUploadPeriod, () => void uploadELD('In Startup'))
  })
}
