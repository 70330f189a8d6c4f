import { configNumber, configText, storeSettings } from '../config/settings.ts'
import { isPageOpen, topPage } from '../core/screen/pages/pageStack.ts'
import { isMessageOpen } from '../core/screen/prompts/messages.ts'
import { prompt } from '../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { ownTimers, wait } from '../core/time/timers.ts'
import { goToElogEditPage } from '../editor/logPage.ts'
import { goToTodayLog } from '../editor/page/days/steps.ts'
import { openPanel } from '../editor/panels.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { whyNotNow } from '../engine/motion/motionGate.ts'
import { motion } from '../records/engine/motion.ts'
import { dutyPopup } from '../records/log/dutyPopup.ts'
import { eLogData } from '../records/log/eLogData.ts'
import { roadside } from '../records/log/roadside.ts'
import { isInspectionLocked, openRecap, RECAP_PAGE, storeLock } from '../roadside/view/openRecap.ts'
import { goToELogPage } from './logPages.ts'

const { after, cancel } = ownTimers()

/** The home page always shows today, and so does a log page that nobody touches any more. */
export function returnToToday(): void {
  const minutes = configNumber('RETURN_TO_CURRENT_DAY_WAIT')
  const isLeft = minutes > 0 && Date.now() - motion.lastUserTap > minutes * MINUTE
  if (eLogData.currentLogDate === todayMidnight() || hasBegunSomething()) return
  if (topPage() === 'home') void setCurrentLogDate(todayMidnight())
  else if (topPage() === 'elogedit' && isLeft) void goToTodayLog({ force: true })
}

/** What lies open is about the day that he left. */
export const hasBegunSomething = () =>
  openPanel.panel !== undefined || prompt.shown !== undefined || dutyPopup.showSelectDuty || isMessageOpen()

/** The log page was open when the app ended, or the officer's view that lies over it. */
export function reopenLog(): void {
  if (isInspectionLocked()) void reopenInspection()
  else if (configText('STARTING_PAGE') === 'Elog') {
    // It notes itself again when it opens.
    void storeSettings({ STARTING_PAGE: 'Home' })
    after('log page after the start', 2 * MINUTE, () => {
      if (topPage() === 'home') void goToELogPage()
    })
  }
}

const LONGEST_WAIT = 9
const LONGEST_OPENING = MINUTE / 2

/** Until the view is back the phone is as locked as it was, whatever keeps it. */
async function reopenInspection(): Promise<void> {
  roadside.showInspectionMode = true
  for (let waits = 0; waits < LONGEST_WAIT && whyNotNow('log loads'); waits++) await wait(10 * SECOND)
  // Whoever ends the app before that is no nearer to the home page.
  after('view that stays away', LONGEST_OPENING, noteMissingView)
  await setCurrentLogDate(todayMidnight())
  await goToElogEditPage({ logDate: todayMidnight() })
  await openRecap({ isLocked: true })
  if (!isPageOpen(RECAP_PAGE)) return
  cancel('view that stays away')
  await storeLock()
  roadside.showInspectionMode = false
}

const noteMissingView = () =>
  storeSettings({ INSPECTIONS_NOT_REOPENED: configNumber('INSPECTIONS_NOT_REOPENED') + 1 })
