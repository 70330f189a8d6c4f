import { loadMemorySnapShot } from '../config/loadMemorySnapShot.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { getUserID } from '../config/signIn.ts'
import { getAppVer } from '../config/version.ts'
import { modalHideTry } from '../core/screen/busy.ts'
import { after } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { APP_EVENT, saveEldEdits } from '../elog/eldEvents.ts'
import { appState } from '../records/appState.ts'
import { lte } from '../records/lte.ts'
import { loadStartUpSettings } from '../server/mobileSettings.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { checkDayTotals } from '../upload/logDownload.ts'
import { workWithDriver } from './afterLogin.ts'
import { hearLifeCycle } from './lifeCycle.ts'
import { startLoops } from './loops.ts'
import { offerSafeMode } from './safeMode.ts'
import { settleDriver } from './settleDriver.ts'

/** From the opened database to a driver at work. The home page is usable as soon as the phone's own log is there. */
export async function startUp(): Promise<void> {
  hearLifeCycle()
  startLoops()
  void getApiServer()
  void workWithDriver()

  // The phone's own log is whole: nobody waits for the server.
  if (getUserID() !== '' && (await checkDayTotals()).daysAreFull) modalHideTry()
  await offerSafeMode()
  await setConfigSettingsStr('APP_ABNORMALLY_EXITED', 1)
  lte.changes = 1
  await loadMemorySnapShot()
  if (appState.appReinstalled) after('note of the installation', 10 * SECOND, noteInstallation)

  await loadStartUpSettings()
  await settleDriver()
  modalHideTry()
}

const noteInstallation = () =>
  saveEldEdits(`App was Installed or Reinstalled, ${getAppVer()}`, { type: APP_EVENT, peopleID: -1 })
