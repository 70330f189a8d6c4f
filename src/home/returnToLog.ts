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

/** Shows today again: on the home page at once, on the log page after as many minutes without a touch as the driver has chosen. */
export function returnToToday(): void {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  const isLeft = minutes > 0 && isDue(motion.lastUserTap, minutes * MINUTE)
  if (eLogData.currentLogDate === todayMidnight() || hasBegunSomething()) return
  if (topPage() === 'home') void setCurrentLogDate(todayMidnight())
  else if (topPage() === 'elogedit' && isLeft) void goToTodayLog({ force: true })
}

/** A panel, question or choice is open. It belongs to the day that is shown, so that day must stay. */
export const hasBegunSomething = () =>
  openPanel.panel !== undefined || prompt.shown !== undefined || dutyPopup.showSelectDuty || isMessageOpen()

/** Opens the log page again after a start, if it was open when the app ended. */
export function reopenLog(): void {
  if (configText('STARTING_PAGE') !== 'Elog') return
  // The log page sets this to 'Elog' again when it opens.
  void storeSettings({ STARTING_PAGE: 'Home' })
  after('log page after the start', 2 * MINUTE, () => {
    if (topPage() === 'home' && !isWithOfficer()) void goToELogPage()
  })
}
