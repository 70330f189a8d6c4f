/*
 * Handles a wish for an immediate sync: it reloads the settings, runs an upload cycle with the
 * whole job list, and begins the regular loop anew. Nothing happens before the app's memory
 * snapshot is loaded. A logout skips the settings and manifests, which are news from the server.
 */
import { getGPSStatus } from '../config/serverContact.ts'
import { showMessage } from '../core/screen/prompts/messages.ts'
import { SECOND } from '../core/text/units.ts'
import { ownTimers } from '../core/time/timers.ts'
import { WHOLE_LIST } from '../jobs/sync/getJobs.ts'
import { appState } from '../records/app/appState.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import type { Sync } from '../server/syncWanted.ts'
import { getAllManifest } from './manifestDownload.ts'
import {
  isUploadCycleRunning,
  runBackgroundUpload,
  startUploadCycle,
  stopUploadCycle,
} from './uploadCycle.ts'

const { after } = ownTimers()

const LOCATION_OFF =
  'Your Locations Services seem to be disable. Please re-enable them in the device settings.'

/** Has phone and server exchange all news now. The next regular upload then follows after a full period. */
export function syncNow({ quiet, force, logout }: Sync = {}): void {
  if (!appState.memorySnapShotLoaded) return
  if (!logout) void loadMobileSettings()
  if (!quiet && getGPSStatus()) void showMessage(LOCATION_OFF, 'Location Services', 'Close')
  // The loop is restarted below, so a sync must not begin one that wasn't running.
  if (!isUploadCycleRunning()) return

  stopUploadCycle()
  void runBackgroundUpload({ force, jobs: WHOLE_LIST })
  after('upload cycle after a sync', 5 * SECOND, () => {
    startUploadCycle()
    if (!logout) void getAllManifest()
  })
}
