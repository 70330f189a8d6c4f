/*
 * Leads the driver out of the app, step by step. A clocked-in day or any answer but OK ends it
 * early, before anything is put away. After that the job state is stored, waiting data is sent,
 * the background position may stop, and closing comes last. The wait for the log upload has a
 * limit, so that a slow server can't hold the driver back for good.
 */
import { storeJobState } from '../config/storeJobState.ts'
import { formatDate } from '../core/dateTexts.ts'
import { deviceLogWishes } from '../core/deviceLog.ts'
import { notBuilt } from '../core/notBuilt.ts'
import { modalShowTry } from '../core/screen/busy.ts'
import { confirmMessage, showMessage } from '../core/screen/messages.ts'
import { wait } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { checkForDataToUpload } from '../home/dataToUpload.ts'
import { getLanguageStr } from '../i18n/text.ts'
import { closeApp } from '../login/closeApp.ts'
import { phone } from '../platform/phone.ts'
import { checkUncertifiedLogs } from '../recording/certificationGates.ts'
import { appState } from '../records/appState.ts'
import { duty } from '../records/duty.ts'
import { SLEEPER } from '../records/elogRow.ts'
import { logUploadEnded } from '../upload/logUpload.ts'
import { runBackgroundUpload } from '../upload/uploadCycle.ts'

const LONGEST_UPLOAD = 8 * SECOND

/** The driver's way out: nobody leaves at work, and what waits gets its chance to go up first. */
export async function exitApp(): Promise<void> {
  if (duty.dayClockedIn) return showMessage(getLanguageStr('YouMustBeOff'), 'ON DUTY', 'Ok')
  // OK counts as 1, the first button. The flags below are set only after it, so Cancel has nothing
  // to undo.
  if ((await confirmMessage(await question(), '', ['OK', 'Cancel'])) !== 1) return

  appState.shuttingDown = true
  deviceLogWishes.g_dumpConsole = true
  // Not awaited, so a slow answer from the phone's wifi doesn't delay the exit.
  void leaveEngineNetwork()
  notBuilt('saveGpsPtsToFile')
  notBuilt('getJobs')
  await storeJobState('forced')
  if (await checkForDataToUpload()) await sendWaiting()
  // The position goes on in the background if the duty is above SLEEPER, even when the app is set
  // to stop it.
  if (appState.closeGPSOnExit && duty.currentDuty <= SLEEPER) await phone.backgroundPosition?.stop()
  await closeApp()
}

async function question(): Promise<string> {
  const days = await checkUncertifiedLogs()
  const uncertified = days.map((day) => formatDate(day, 13)).join(', ')
  // Without uncertified days the joined text is empty, and && passes that empty text on, so
  // nothing follows the question.
  const missing = uncertified && ` You have not certified log(s) for: ${uncertified}`
  return `Are you sure you want to close the app?${missing}`
}

async function sendWaiting(): Promise<void> {
  modalShowTry('Give us a moment while we upload your data . . .')
  await runBackgroundUpload({ force: true })
  // Whichever ends first lets the exit go on. The limit covers only this wait, not the background
  // upload before it.
  await Promise.race([logUploadEnded(), wait(LONGEST_UPLOAD)])
}

/** The phone keeps no way to the engine device's own network, which leads nowhere else. */
async function leaveEngineNetwork(): Promise<void> {
  // The name may come in quotation marks. They are removed because the bare name is needed to
  // forget the network.
  const name = (await phone.wifi?.joinedName())?.replaceAll('"', '')
  if (!name?.includes('IOSiX ELD')) return
  await phone.wifi?.leave()
  await phone.wifi?.forget(name)
}
