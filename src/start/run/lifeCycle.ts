import { getLastJobGetTime } from '../../config/serverContact.ts'
import { isSignedIn } from '../../config/signIn.ts'
import { deviceLog, flushDeviceLog } from '../../core/deviceLog.ts'
import { checkConnection, setConnection } from '../../core/screen/connection.ts'
import { topPage } from '../../core/screen/pages/pageStack.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue, isTooSoon } from '../../core/time/timeSince.ts'
import { goToTodayLog } from '../../editor/page/days/steps.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { hasBegunSomething } from '../../home/returnToLog.ts'
import { dashCam, recordDash, stopRecordDashCam } from '../../inspection/dashcam/dashCam.ts'
import { getJobs } from '../../jobs/sync/getJobs.ts'
import { myLoginBackhandler } from '../../login/form/loginPage.ts'
import { isKeyRejected } from '../../login/signOut/rejectedKey.ts'
import { phone } from '../../platform/phone.ts'
import { catchUp } from '../../recording/day/midnight.ts'
import { noteAwake } from '../../recording/minute/awake.ts'
import { exitApp } from './exit.ts'

let pausedAt = Date.now()

/** Listens to what the phone tells the app while it runs. */
export function hearLifeCycle(): void {
  // The login page may have set a listener of its own before. The later one is heard.
  phone.lifeCycle.onBackButton(() => (topPage() === 'login' ? myLoginBackhandler() : exitApp()))
  phone.lifeCycle.onPause(pause)
  phone.lifeCycle.onResume(resume)
  phone.network.onChange(askForKey)
  void phone.device.sim().then((sim) => {
    if (sim === 'not readable') return
    setConnection({ simState: sim.simState, hasCellConnection: sim.deviceId !== '' })
  })
}

/**
 * The driver may have signed in on another phone meanwhile, and would read old hours on this one. The job list tells
 * so, too, but only after all that waits here has been sent.
 */
async function askForKey(): Promise<void> {
  if (!isSignedIn() || !checkConnection() || isTooSoon(getLastJobGetTime(), MINUTE)) return
  // The job list's answer counts the rejection. After some more of them the driver is told.
  if (await isKeyRejected()) void getJobs({ fullJobComm: true })
}

function pause(): void {
  pausedAt = Date.now()
  deviceLog('APP STATE CHANGE: App has been Suspended (pause)')
  void flushDeviceLog()
  void stopRecordDashCam()
}

async function resume(): Promise<void> {
  deviceLog('APP STATE CHANGE: App has Resumed')
  const sleepEnded = noteAwake()
  void askForKey()
  if (dashCam.dashCamOn) void recordDash()
  const showsLog = () => topPage() === 'home' || topPage() === 'elogedit'
  if (!showsLog()) return
  await sleepEnded
  await catchUp()
  // If the driver goes on with another phone, that one knows only what the carrier has been sent.
  logUploadWanted.emit({ source: 'after a sleep' })
  if (showsLog() && isDue(pausedAt, 3 * MINUTE) && !hasBegunSomething()) void goToTodayLog({ force: true })
}
