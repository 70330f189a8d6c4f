import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { modalDisplay, modalHideTry } from '../core/screen/prompts/busy.ts'
import { showMessage } from '../core/screen/prompts/messages.ts'
import { SECOND } from '../core/text/units.ts'
import { calendarOf, instantOf, todayMidnight } from '../core/time/clock.ts'
import { goToElogEditPage, type LogPageOptions } from '../editor/logPage.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { mustWait, mustWaitForLog } from '../engine/motion/motionGate.ts'
import { getViolations } from '../hos/violations.ts'
import { text } from '../i18n/text.ts'
import { getBackgroundPoint } from '../location/tracker.ts'
import { restartApplication } from '../login/nextRun/restartApplication.ts'
import { phone } from '../platform/phone.ts'

/** Opens today's log. A driver may look at it in a moving truck, too. */
export async function goToELogPage(options: LogPageOptions = {}): Promise<void> {
  if (mustWaitForLog()) return
  const today = todayMidnight()
  void getViolations(today)
  modalDisplay(text('Loading  . . .'), 4.5 * SECOND)
  if (!(await hasLog())) return startAnew()

  await openLog(today, options)
}

/** "Clock in" and "Clock out" open the choice of duty: the working day begins with the first duty, and ends with Off Duty. */
export async function toggleDayClockIn(): Promise<void> {
  if (!mustWait()) await goToELogPage({ openPopOver: '#change-current-duty' })
}

/** Opens the log of a day that the driver picks from a calendar. */
export async function addNewElog(): Promise<void> {
  const picked = await phone.dialogs.pickDate('Log day', calendarOf(Date.now())).answer
  if (picked !== 'cancelled') await openLog(Math.min(instantOf(picked), todayMidnight()))
}

async function openLog(logDate: number, options: LogPageOptions = {}): Promise<void> {
  void getBackgroundPoint()
  await setCurrentLogDate(logDate)
  // While the driver was in the calendar, the log may have begun to load.
  if (mustWait('log loads')) return modalHideTry()
  await goToElogEditPage({ logDate, ...options }).finally(modalHideTry)
}

/** A log that can't be read counts as there: `startAnew` is for a phone that never had one. */
async function hasLog(): Promise<boolean> {
  const found = await db.tryRead('SELECT 1 FROM elog WHERE peopleid = ? LIMIT 1', [getPeopleID()])
  return !found.ok || found.value.length > 0
}

/** The driver has signed in for the first time, but his log never came. */
async function startAnew(): Promise<void> {
  modalHideTry()
  deviceLog('The Elog Table is Empty')
  await showMessage(
    'Not fully initialized. To Login the first time you must have a data connection. ',
    'NO DATA CONNECTION',
    'Ok',
  )
  await restartApplication()
}
