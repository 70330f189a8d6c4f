/*
 * Opens three pages around the log, none of them while the motion gate holds. The office is asked
 * for requests only after their page is up, so the page does not wait for the answer. Restore
 * points also depend on the lock of the shown day.
 */
import { pushPage } from '../core/screen/pages/pageStack.ts'
import { checkElogLock } from '../elog/certification.ts'
import { currentLogDate } from '../elog/day/shownDay.ts'
import { mustWait } from '../engine/motion/motionGate.ts'
import { checkForOfficeRequests } from '../jobs/sync/reply/officeNews.ts'
import { tellUnstored } from '../recording/tellUnstored.ts'

export async function certifyMultipleLogs(): Promise<void> {
  if (!mustWait()) await pushPage('selectcertdays')
}

export async function goToChangeRequests(): Promise<void> {
  if (mustWait()) return
  await pushPage('logchangerequests')
  await checkForOfficeRequests()
}

/** On this page the driver restores an earlier state of the shown day. */
export async function goToLogSnapShots(): Promise<void> {
  if (mustWait()) return
  const logDate = currentLogDate()
  // The date goes along as an option, so the page gets the very day whose lock was checked. A
  // locked day ends in a notice.
  if (!(await checkElogLock(logDate))) return pushPage('logsnapshots', { logDate })
  await tellUnstored('locked', 'restore point')
}
