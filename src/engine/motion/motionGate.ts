// Every tap that needs the driver's eyes passes here first.
import { isSerialDevice } from '../../config/facts/engineDevice.ts'
import { getAppNumericVer } from '../../config/facts/version.ts'
import { takeLiteAssets } from '../../config/lookups/liteAssets.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { loadMemorySnapShot } from '../../config/snapshot/loadMemorySnapShot.ts'
import { build } from '../../core/build.ts'
import { checkConnection, connection } from '../../core/screen/connection.ts'
import { pageStack } from '../../core/screen/pages/pageStack.ts'
import { updateFromPlayStore } from '../../core/screen/pages/storePage.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { checkDayTotals } from '../../elog/rows/dayTotals.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { duty } from '../../records/log/duty.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { isWithOfficer } from '../../records/log/roadside.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getELDSummary } from '../../server/lists/daySummaries.ts'
import { linkWished } from '../deviceLine.ts'
import { handset } from './platform.ts'
import { isTruckMoving } from './speeds.ts'

const SUMMARY_DAYS = 14

/**
 * Whether an action must wait: the truck moves, or the log still loads. Tells the driver why, unless `quiet`. An action
 * that a moving truck doesn't bar skips that test.
 */
export function vehicleInMotion({ quiet = false, skipMotion = false } = {}): boolean {
  if (engineLink.showPluginTrouble) return true
  noteTap()
  if (build.liteVer && isOutOfDate()) {
    void demandUpdate()
    return true
  }
  if ((!skipMotion && isBarredByMotion({ quiet })) || isLogLoading({ quiet })) return true
  void askForHighAccuracy()
  return false
}

/** Only whether the truck moves. For whoever must not be kept by anything else, as an officer. */
export function isBarredByMotion({ quiet = false } = {}): boolean {
  const isBarred =
    motion.BlockAppInMotion && !routeData.coDriverNotDriving && isTruckMoving(motion.gpsMotionThreshHold)
  if (!isBarred) return false
  refreshSpeed()
  if (!quiet)
    void showMessage(
      'You cannot access this feature while the vehicle is in motion',
      'VEHICLE IN MOTION',
      'Ok',
      { goesAfter: 10 * SECOND },
    )
  return true
}

/** Only whether the log isn't whole yet. */
export function isLogLoading({ quiet = false } = {}): boolean {
  if (!logLoading.getElogActive && logLoading.downloadEldDay === -1) return false
  void checkDayTotals()
  if (!quiet) void showMessage('Give us a second while the LOGs are loading', 'LOADING LOGs', 'Ok')
  return true
}

function noteTap(): void {
  motion.lastUserTap = Date.now()
  motion.stationary = Date.now()
  if (eldSummaryObj.days.length < SUMMARY_DAYS) void fetchSummaries()
  const isInLog = pageStack.pages.some(({ name }) => name === 'elogedit')
  if (!isInLog && configText('STARTING_PAGE') !== 'Home') void storeSettings({ STARTING_PAGE: 'Home' })
  linkWished.emit('wakeUpPlugin')
  if (build.liteVer) takeLiteAssets(eldSummaryObj.days)
}

async function fetchSummaries(): Promise<void> {
  // The snapshot's are older than any that the app holds.
  if (eldSummaryObj.days.length === 0 && appState.memorySnapShotLoaded) await loadMemorySnapShot()
  await getELDSummary({ checkLast: true })
}

const isOutOfDate = () =>
  handset.isAndroid &&
  getAppNumericVer() < appUpdate.updateAppVer &&
  duty.currentDuty === OFF_DUTY &&
  checkConnection() &&
  !connection.iOSixWifiConnection &&
  !isWithOfficer()

async function demandUpdate(): Promise<void> {
  await showMessage(
    'Your app is out of date, you must update to the latest app version.',
    'APP OUT OF DATE',
    'Ok',
  )
  await updateFromPlayStore()
}

/** For the next tap: the speed that barred this one may be an old one. */
function refreshSpeed(): void {
  if (isSerialDevice()) linkWished.emit('askSpeed')
  void getBackgroundPoint()
}

async function askForHighAccuracy(): Promise<void> {
  const mode = phone.position?.accuracyMode
  if (!mode || (await mode.askForHigh()) !== 'declined') return
  const question =
    "Kavrin will not operate properly unless the Location (GPS) Mode is set to 'High Accuracy'. Would you like to switch to the Location Settings page and do this manually?"
  if ((await confirmMessage(question, 'LOCATION MODE', ['Yes', 'No'])) === 1) mode.openSettings()
}
