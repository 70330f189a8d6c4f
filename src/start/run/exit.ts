import { saveTrack } from '../../backup/positions/saveTrack.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { deviceLogWishes } from '../../core/deviceLog.ts'
import { storeAllHeld } from '../../core/heldInMemory.ts'
import { modalHideTry, modalShowTry } from '../../core/screen/prompts/busy.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { checkForDataToUpload } from '../../home/dataToUpload.ts'
import { getLanguageStr } from '../../i18n/text.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { leaveEngineNetwork } from '../../link_wifi_ble/wifi/deviceNetwork.ts'
import { bgGeoStop } from '../../location/tracker.ts'
import { closeApp } from '../../login/nextRun/closeApp.ts'
import { checkUncertifiedLogs } from '../../recording/popup/certificationGates.ts'
import { appState } from '../../records/app/appState.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { unsentDays } from '../../upload/log/logDays.ts'
import { runBackgroundUpload } from '../../upload/uploadCycle.ts'

const TIME_TO_UPLOAD = 8 * SECOND

/** The driver closes the app. At work he can't. What waits for the carrier gets a chance to be sent first. */
export async function exitApp(): Promise<void> {
  // The truck may set off while the driver is being asked.
  if (isKeptIn() || !(await isSure()) || isKeptIn()) return

  appState.shuttingDown = true
  modalShowTry('')
  if (!(await storeAllHeld()) && !(await acceptsLoss())) return stay()
  deviceLogWishes.isDumpWanted = true
  void leaveEngineNetwork('onExit')
  await Promise.all([storeJobState('forced'), saveTrack()])
  const isWaiting = await hasDataToUpload()
  await Promise.all([tellCarrier(), isWaiting && upload()])
  const endsPositions = appState.closeGPSOnExit && duty.currentDuty <= SLEEPER
  if (isWaiting || endsPositions) await bgGeoStop()
  await closeApp()
}

/** Asks for the job list, which tells the carrier that the app ends. */
const tellCarrier = () => Promise.race([getJobs(WHOLE_LIST), wait(TIME_TO_UPLOAD)])

function isKeptIn(): boolean {
  if (duty.dayClockedIn) void showMessage(getLanguageStr('YouMustBeOff'), 'ON DUTY', 'Ok')
  return duty.dayClockedIn || appState.shuttingDown
}

async function isSure(): Promise<boolean> {
  const days = await checkUncertifiedLogs()
  const uncertified = days.map((day) => formatDate(day, 'MM/DD')).join(', ')
  const missing = uncertified && ` ${getLanguageStr('You have not certified log(s) for:')} ${uncertified}`
  const question = `${getLanguageStr('Are you sure you want to close the app?')}${missing}`
  return (await confirmMessage(question, '', ['OK', 'Cancel'])) === 1
}

async function acceptsLoss(): Promise<boolean> {
  const question = 'This phone could not store your latest entries. They are lost if you close the app now.'
  return (await confirmMessage(question, 'NOT STORED', ['Close Anyway', 'Cancel'])) === 1
}

function stay(): void {
  appState.shuttingDown = false
  modalHideTry()
}

const hasDataToUpload = async () =>
  (await unsentDays(getPeopleID()))?.length !== 0 || (await checkForDataToUpload())

async function upload(): Promise<void> {
  modalShowTry('Give us a moment while we upload your data . . .')
  void runBackgroundUpload({ force: true })
  await wait(TIME_TO_UPLOAD)
}
