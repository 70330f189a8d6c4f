import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { tellUnstored } from '../../recording/tellUnstored.ts'

/** The page from which the shown day goes back to an earlier state. */
export async function goToLogSnapShots(): Promise<void> {
  if (mustWait()) return
  const logDate = currentLogDate()
  if (!(await checkElogLock(logDate))) return pushPage('logsnapshots', { logDate })
  await tellUnstored('locked', 'restore point')
}
