import {
  checkAndLoadEngineBackupFile,
  loadGpsPtsFromFile,
  saveGpsPtsToFile,
  uploadMemSnapBackupFile,
} from '../backup/backupFiles.ts'
import { configNumber, configText, isConfigTrue } from '../config/settings.ts'
import { setLoginStatus } from '../config/signIn.ts'
import { dayDelta, todayMidnight } from '../core/clock.ts'
import { topPage } from '../core/screen/pageStack.ts'
import { after } from '../core/timers.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { adoptRows } from '../elog/adoptRows.ts'
import { checkForEngineLink } from '../engine/linkPrompts.ts'
import { stopMotionTest } from '../engine/motionTest.ts'
import { goToELogPage } from '../home/logPages.ts'
import { getViolations } from '../hos/violations.ts'
import { getJobs } from '../jobs/jobSync.ts'
import { startOBD } from '../link_wifi_ble/engineLink.ts'
import { restartBgGeo } from '../location/tracker.ts'
import { clockDeviceIn } from '../recording/dayClock.ts'
import { processMidnightAndReset } from '../recording/midnight.ts'
import { startUpdateElog } from '../recording/minuteUpdate.ts'
import { isTodayReady } from '../recording/todayReady.ts'
import { appState } from '../records/appState.ts'
import { duty } from '../records/duty.ts'
import { SLEEPER } from '../records/elogRow.ts'
import { malfunctions } from '../records/malfunctions.ts'
import { getActiveJobs, getAssetList } from '../server/companyLists.ts'
import { loadLanguages } from '../server/languageFile.ts'
import { loadMobileSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { startGetEldTimerCnt } from '../upload/logDownload.ts'
import { uploadELD } from '../upload/logUpload.ts'
import { startLoopsOfDriver } from './loops.ts'

/** Once somebody is signed in, all that goes on beside him begins. */
export async function workWithDriver(): Promise<void> {
  setLoginStatus(true)
  await adoptRows()
  void processMidnightAndReset()
  startGetEldTimerCnt()
  startLoopsOfDriver()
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
  await isTodayReady()
  void startUpdateElog()
  void getViolations(todayMidnight())
  await uploadELD('In Startup')
}

function startEngineLink(): void {
  if (duty.currentDuty === SLEEPER) stopMotionTest()
  else if (configNumber('ENABLE_ENGINE_CONNECTION') !== 0) void startOBD()
  after('missing engine link', 70 * SECOND, checkForEngineLink)
}

/** What the database may have lost. */
function restoreRecords(): void {
  void uploadMemSnapBackupFile()
  void saveGpsPtsToFile(dayDelta(todayMidnight(), -1))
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
  if (!isConfigTrue('COURIER_MODE')) void getAssetList({ force: true })
}

/** The log page was open when the app ended, or the officer's view that lies over it. */
function reopenLog(): void {
  if (configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0) void goToELogPage()
  else if (configText('STARTING_PAGE') === 'Elog')
    after('log page after the start', 2 * MINUTE, () => {
      if (topPage() === 'home') void goToELogPage()
    })
}
