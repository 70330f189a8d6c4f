import { appNeedsUpdate } from '../../config/facts/appFacts.ts'
import { removeTempFile } from '../../config/removeTempFile.ts'
import { build } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { checkConnection, connection } from '../../core/screen/connection.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { openNewestVersion } from '../../core/screen/pages/storePage.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { packageName } from '../../jobs/sync/reply/appUpdate.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY } from '../../records/log/elogRow.ts'
import { hasBegunSomething } from '../returnToLog.ts'

const { after } = ownTimers()

const INSTALLS = 1

/** Many drivers leave the log page open for days. */
const showsLog = () => topPage() === 'home' || topPage() === 'elogedit'

/** Asks the driver whether he wants the version that the carrier has announced. */
export async function checkForAppUpdate(): Promise<void> {
  if (!appNeedsUpdate()) return
  // The app starts anew for it. What the driver is filling in on a page would be lost.
  if (!showsLog() || hasBegunSomething()) return after('offer of the update', MINUTE, checkForAppUpdate)
  const { button } = await raisePrompt({
    title: 'NEW VERSION UPDATE',
    msg: 'There is a new App version for you to install. Would you like to do that now?',
    buttons: ['Install Now', 'Install Later'],
  }).answer
  if (button === INSTALLS) await installUpdate()
}

const demand = record(() => ({ isOpen: false }))

/** The lite edition must be updated before the driver goes on. While he is at work or fills in a page, he keeps the version that he has. */
export async function demandUpdate(): Promise<void> {
  const isDue = build.liteVer !== 0 && appNeedsUpdate() && duty.currentDuty === OFF_DUTY
  if (demand.isOpen || !isDue || !showsLog() || !checkConnection() || connection.iOSixWifiConnection) return
  demand.isOpen = true
  if ((await phone.device.details()).platform === 'Android') {
    const msg = 'Your app is out of date, you must update to the latest app version.'
    await raisePrompt({ title: 'APP OUT OF DATE', msg, buttons: ['Ok'] }).answer
    await openNewestVersion()
  }
  demand.isOpen = false
}

async function installUpdate(): Promise<void> {
  if (!appUpdate.updateAppFromServer) return openNewestVersion()
  // The name is kept, as the carrier may announce another version during the checks: only the checked package is installed.
  const file = `${TEMP_FILES}/${packageName(appUpdate.APP_UPDATE_VER)}` as const
  after('removal of the package', 10 * MINUTE, () => removePackage(file))
  if (!(await phone.browser.isOwnPackage(file))) {
    deviceLog('The app package is not signed as this app is')
    await removePackage(file)
    return openNewestVersion()
  }
  const started = await phone.browser.installPackage(file)
  if (started.ok) return
  deviceLog(`Error launching app update: ${started.detail ?? started.why}`)
  await openNewestVersion()
}

/** Deletes the package. It is downloaded again when the carrier next announces the version. */
async function removePackage(file: FilePath): Promise<void> {
  appUpdate.updateAppDownloaded = false
  await removeTempFile(file)
}
