import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'

/** The page from which the shown day goes back to an earlier state. */
export async function goToLogSnapShots(): Promise<void> {
  if (mustWait()) return
  const logDate = currentLogDate()
  if (!(await checkElogLock(logDate))) return pushPage('logsnapshots', { logDate })
  await showMessage('You cannot restore a log snapshot to a certified log', 'LOG CERTIFIED', 'Close')
}
