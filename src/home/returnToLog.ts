import { configNumber, configText } from '../config/settings.ts'
import { topPage } from '../core/screen/pages/pageStack.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { ownTimers, wait } from '../core/time/timers.ts'
import { goToTodayLog } from '../editor/page/days/steps.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { motion } from '../records/engine/motion.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { logLoading } from '../records/log/logLoading.ts'
import { roadside } from '../records/log/roadside.ts'
import { isInspectionLocked } from '../roadside/view/openRecap.ts'
import { goToELogPage } from './logPages.ts'

const { after } = ownTimers()

/** The home page always shows today, and so does a log page that nobody touches any more. */
export function returnToToday(): void {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  const isLeft = minutes > 0 && Date.now() - motion.lastUserTap > minutes * MINUTE
  if (eLogData.currentLogDate === todayMidnight()) return
  if (topPage() === 'home') void setCurrentLogDate(todayMidnight())
  else if (topPage() === 'elogedit' && isLeft) void goToTodayLog({ force: true })
}

/** The log page was open when the app ended, or the officer's view that lies over it. */
export function reopenLog(): void {
  if (isInspectionLocked()) void reopenInspection()
  else if (configText('STARTING_PAGE') === 'Elog')
    after('log page after the start', 2 * MINUTE, () => {
      if (topPage() === 'home') void goToELogPage()
    })
}

const INSPECTION_TRIES = 9

/** No page of the log opens while it still loads. Until then the phone is as locked as it was. */
async function reopenInspection(): Promise<void> {
  roadside.showInspectionMode = true
  try {
    for (let tries = 0; tries <= INSPECTION_TRIES; tries++) {
      if (!logLoading.getElogActive && logLoading.downloadEldDay === -1) return await goToELogPage()
      await wait(10 * SECOND)
    }
  } finally {
    roadside.showInspectionMode = false
  }
}
