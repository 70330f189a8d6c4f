import { isWithOfficer } from '../config/officer.ts'
import { configNumber, configText, storeSettings } from '../config/settings.ts'
import { topPage } from '../core/screen/pages/pageStack.ts'
import { isMessageOpen } from '../core/screen/prompts/messages.ts'
import { prompt } from '../core/screen/prompts/prompt.ts'
import { MINUTE } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { goToTodayLog } from '../editor/page/days/steps.ts'
import { openPanel } from '../editor/panels.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { motion } from '../records/engine/motion.ts'
import { dutyPopup } from '../records/log/dutyPopup.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { goToELogPage } from './logPages.ts'

const { after } = ownTimers()

/** The home page always shows today, and so does a log page that nobody touches any more. */
export function returnToToday(): void {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  const isLeft = minutes > 0 && isDue(motion.lastUserTap, minutes * MINUTE)
  if (eLogData.currentLogDate === todayMidnight() || hasBegunSomething()) return
  if (topPage() === 'home') void setCurrentLogDate(todayMidnight())
  else if (topPage() === 'elogedit' && isLeft) void goToTodayLog({ force: true })
}

/** What lies open is about the day that he left. */
export const hasBegunSomething = () =>
  openPanel.panel !== undefined || prompt.shown !== undefined || dutyPopup.showSelectDuty || isMessageOpen()

/** The log page was open when the app ended. */
export function reopenLog(): void {
  if (configText('STARTING_PAGE') !== 'Elog') return
  // It notes itself again when it opens.
  void storeSettings({ STARTING_PAGE: 'Home' })
  after('log page after the start', 2 * MINUTE, () => {
    if (topPage() === 'home' && !isWithOfficer()) void goToELogPage()
  })
}
