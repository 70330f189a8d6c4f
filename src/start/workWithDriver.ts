/*
 * Starts what runs beside a signed-in driver: his log, the link to the engine, the lists and
 * settings from the company, and the page that was open before. The rows are adopted first and the
 * rest waits for that. The later steps are only set going, so none holds up the next, and some are
 * put off by timers of 5 seconds to 2 minutes. What starts depends on his duty and on stored
 * settings.
 */
import {
  checkAndLoadEngineBackupFile,
  loadGpsPtsFromFile,
  saveGpsPtsToFile,
  uploadMemSnapBackupFile,
} from '../backup/backupFiles.ts'
import { configNumber, configText } from '../config/settings.ts'
import { setLoginStatus } from '../config/signIn.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { topPage } from '../core/screen/pageStack.ts'
import { after, wait } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { adoptRows } from '../elog/adoptRows.ts'
import { checkForEngineLink } from '../engine/linkPrompts.ts'
import { stopMotionTest } from '../engine/motionTest.ts'
import { goToELogPage } from '../home/logPages.ts'
import { getViolations } from '../hos/violations.ts'
import { getJobs } from '../jobs/jobSync.ts'
import { startOBD } from '../link_wifi_ble/engineLink.ts'
import { restartBgGeo } from '../location/tracker.ts'
import { clockDeviceIn } from '../recording/day/dayClock.ts'
import { processMidnightAndReset } from '../recording/day/midnight.ts'
import { isTodayReady } from '../recording/day/todayReady.ts'
import { startUpdateElog } from '../recording/minute/minuteUpdate.ts'
import { appState } from '../records/app/appState.ts'
import { malfunctions } from '../records/engine/malfunctions.ts'
import { duty } from '../records/log/duty.ts'
import { SLEEPER } from '../records/log/elogRow.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { getActiveJobs, getAssetList } from '../server/companyLists.ts'
import { loadLanguages } from '../server/languageFile.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { startGetEldTimerCnt } from '../upload/log/logDownload.ts'
import { uploadELD } from '../upload/log/logUpload.ts'
import { startLoopsOfDriver } from './loops.ts'

/** Once somebody is signed in, all that goes on beside him begins. */
export async function workWithDriver(): Promise<void> {
  setLoginStatus(true)
  // The one step that is waited for here. If it fails, nothing below it starts.
  await adoptRows()
  void processMidnightAndReset()
  startGetEldTimerCnt()
  startLoopsOfDriver()
  // Only a duty above SLEEPER clocks the device in at the start. At SLEEPER or below, this line
  // leaves the day clock alone.
  if (duty.currentDuty > SLEEPER) void clockDeviceIn()
  void keepLog()
  startEngineLink()
  restoreRecords()
  askForCompany()
  reopenLog()
  after('position service after the start', 5 * SECOND, restartBgGeo)
  after('events count from now on', 30 * SECOND, () => {
    malfunctions.startReportingEldEvents = true
  })
}

async function keepLog(): Promise<void> {
  // The minute updates and the look for violations begin only once this wait is over.
  await isTodayReady()
  void startUpdateElog()
  void getViolations(todayMidnight())
  await uploadELD('In Startup')
}

function startEngineLink(): void {
  // At SLEEPER no link is started, whatever the setting says. The check for a missing link below
  // is set in either case.
  if (duty.currentDuty === SLEEPER) stopMotionTest()
  else if (configNumber('ENABLE_ENGINE_CONNECTION') !== 0) void startLinkOfDevice()
  after('missing engine link', 70 * SECOND, checkForEngineLink)
}

async function startLinkOfDevice(): Promise<void> {
  notBuilt('start of the engine link by its kind')
  await startOBD()
  notBuilt('start odometer from the engine')
}

/** What the database may have lost. */
function restoreRecords(): void {
  notBuilt('running billing timer')
  void uploadMemSnapBackupFile()
  void saveGpsPtsToFile(dayDelta(todayMidnight(), -1))
  // Safe mode skips only the two steps that load from backup files. The steps above have begun by
  // then.
  if (appState.safeMode) return
  after('positions from the backup', 15 * SECOND, loadGpsPtsFromFile)
  if (configNumber('RELOAD_PERIODIC_FROM_LOCAL') !== 0) void checkAndLoadEngineBackupFile(2)
}

function askForCompany(): void {
  after('best server after the start', 10 * SECOND, getApiServer)
  after('settings after the start', 20 * SECOND, () => loadMobileSettings({ force: true }))
  void loadLanguages()
  void getJobs()
  void getActiveJobs({ force: true })
  after('locations after the start', 8 * SECOND, () => getActiveJobs({ force: true }))
  void getAssetList({ force: true })
}

/** The log page was open when the app ended, or the officer's view that lies over it. */
function reopenLog(): void {
  if (configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0) void reopenInspection()
  else if (configText('STARTING_PAGE') === 'Elog')
    after('log page after the start', 2 * MINUTE, () => {
      // Within the two minutes the driver may have gone elsewhere. The log then doesn't cover the
      // page he is on.
      if (topPage() === 'home') void goToELogPage()
    })
}

const INSPECTION_TRIES = 9

/** No page of the log opens while it still loads. */
async function reopenInspection(): Promise<void> {
  // Counts from 0 to 9, so there are ten looks, about 10 seconds apart. If the log still loads at
  // the tenth, one more wait follows and no page opens.
  for (let tries = 0; tries <= INSPECTION_TRIES; tries++) {
    if (!logLoading.getElogActive && logLoading.downloadEldDay === -1) return goToELogPage()
    await wait(10 * SECOND)
  }
}
