import { getAppVer } from '../config/facts/version.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { getPeopleID, isSignedIn, setLoginStatus, setPeopleID } from '../config/signIn.ts'
import { loadMemorySnapShot } from '../config/snapshot/loadMemorySnapShot.ts'
import { startLoops } from '../core/folder.ts'
import { resetToPages, topPage } from '../core/screen/pages/pageStack.ts'
import { modalHideTry } from '../core/screen/prompts/busy.ts'
import { reportException } from '../core/screen/prompts/uncaughtErrors.ts'
import { SECOND } from '../core/text/units.ts'
import { nextTask, ownTimers, wait } from '../core/time/timers.ts'
import { adoptRows } from '../elog/adoptRows.ts'
import { APP_EVENT, saveEldEdits } from '../elog/events/eldEvents.ts'
import { doubtLogs, holdsLog } from '../elog/joinedLog.ts'
import { readDutyBegin } from '../home/panels/dutyClock.ts'
import { judgeTodayIfOld } from '../hos/violations.ts'
import { appState } from '../records/app/appState.ts'
import { gateOpened } from '../records/app/gates.ts'
import { returnToOfficer } from '../roadside/view/openRecap.ts'
import { FOLDERS } from './folders.ts'
import { goOnWorking } from './run/goOnWorking.ts'
import { inPieces } from './run/inPieces.ts'
import { hearLifeCycle } from './run/lifeCycle.ts'
import { offerSafeMode } from './run/safeMode.ts'

const { after } = ownTimers()

/** From the opened database until the driver can work. */
export async function startUp(): Promise<void> {
  // A driver whose key was rejected is still in the settings. Nothing may be read, recorded or sent in his name.
  if (!isSignedIn()) setPeopleID(-1)
  hearLifeCycle()
  await startWithoutDriver()
  if (appState.appReinstalled) after('note of the installation', 10 * SECOND, noteInstallation)

  if (isSignedIn()) await offerSafeMode()
  void setConfigSettingsStr('APP_ABNORMALLY_EXITED', 1)
  const shown = isSignedIn() ? showHome() : showLogin()
  void gateOpened('deferredLogin').then(() => workWithDriver(shown))
  await shown
}

async function startWithoutDriver(): Promise<void> {
  await inPieces(FOLDERS, ({ start }) => start?.())
  startLoops(FOLDERS.flatMap(({ loops = [] }) => loops))
}

async function workWithDriver(shown: Promise<void>): Promise<void> {
  setLoginStatus(true)
  await adoptRows()
  // Where the phone has no log of the driver, or has lost it, recording begins a new one, maybe in the middle of a day.
  // That one counts as in doubt until the carrier has told its copy.
  if (!(await holdsLog(getPeopleID()))) await doubtLogs([getPeopleID()])
  // The rest begins when he can tap, unless that takes unusually long.
  await Promise.race([Promise.allSettled([shown]), wait(2 * SECOND)])
  await nextTask()
  await inPieces(FOLDERS, ({ startWithDriver }) => startWithDriver?.())
  startLoops(FOLDERS.flatMap(({ driverLoops = [] }) => driverLoops))
}

async function showHome(): Promise<void> {
  try {
    await loadMemorySnapShot().then(nextTask)
    await Promise.all([readDutyBegin(), resetToPages('home'), nextTask().then(goOnWorking)])
    void returnToOfficer()
  } finally {
    modalHideTry()
  }
  // The driver can tap now. His hours are judged behind the first picture, which still shows them.
  await wait(UNTIL_DRAWN)
  await judgeTodayIfOld().catch(reportException)
}

/** In ms: some frames of a slow phone. */
const UNTIL_DRAWN = 50

/** The login page is mostly open by now. */
async function showLogin(): Promise<void> {
  if (topPage() !== 'login') await resetToPages('home', 'login')
  modalHideTry()
}

const noteInstallation = () =>
  saveEldEdits(`App was Installed or Reinstalled, ${getAppVer()}`, { type: APP_EVENT, peopleID: -1 })
