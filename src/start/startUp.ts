import { getAppVer } from '../config/facts/version.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { isSignedIn, setPeopleID } from '../config/signIn.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { modalHideTry } from '../core/screen/busy.ts'
import { resetToPages, topPage } from '../core/screen/pageStack.ts'
import { after } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { APP_EVENT, saveEldEdits } from '../elog/events/eldEvents.ts'
import { startPositions } from '../location/startPositions.ts'
import { appState } from '../records/app/appState.ts'
import { gateOpened } from '../records/app/gates.ts'
import { getApiServer } from '../server/serverChoice.ts'
import { goOnWorking } from './goOnWorking.ts'
import { hearLifeCycle } from './lifeCycle.ts'
import { startLoops } from './loops.ts'
import { offerSafeMode } from './safeMode.ts'
import { workWithDriver } from './workWithDriver.ts'

/** From the opened database to a driver at work. */
export async function startUp(): Promise<void> {
  // Whose key was rejected is still in the settings: nothing is read, recorded or sent as his.
  if (!isSignedIn()) setPeopleID(-1)
  hearLifeCycle()
  startLoops()
  startWithoutDriver()
  void gateOpened('deferredLogin').then(workWithDriver)
  appState.appIsReady = true
  if (appState.appReinstalled) after('note of the installation', 10 * SECOND, noteInstallation)

  if (isSignedIn()) await offerSafeMode()
  void setConfigSettingsStr('APP_ABNORMALLY_EXITED', 1)
  await (isSignedIn() ? showHome() : showLogin())
}

function startWithoutDriver(): void {
  void getApiServer()
  void startPositions()
  notBuilt('loadTabletPair')
  notBuilt('stopIoSixConnection')
  notBuilt('startUploadEcu')
  after('engine link over USB', 5 * SECOND, () => notBuilt('startSerialConnection'))
  after('motion sensors', 20 * SECOND, () => notBuilt('motion sensors'))
}

async function showHome(): Promise<void> {
  try {
    await resetToPages('home')
    await goOnWorking()
  } finally {
    modalHideTry()
  }
}

/** As a rule it is there already. */
async function showLogin(): Promise<void> {
  if (topPage() === 'login') return
  await resetToPages('home', 'login')
  modalHideTry()
}

const noteInstallation = () =>
  saveEldEdits(`App was Installed or Reinstalled, ${getAppVer()}`, { type: APP_EVENT, peopleID: -1 })
