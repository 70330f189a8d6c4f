import { db } from '../config/db.ts'
import { configNumber } from '../config/settings.ts'
import { getPeopleID } from '../config/signIn.ts'
import { build } from '../core/build.ts'
import { calendarOf, instantOf, todayMidnight } from '../core/clock.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { showMessage } from '../core/screen/messages.ts'
import { pushPage } from '../core/screen/pageStack.ts'
import { goToElogEditPage, type LogPageOptions } from '../editor/logPage.ts'
import { setCurrentLogDate } from '../elog/day/shownDay.ts'
import { vehicleInMotion } from '../engine/motion/motionGate.ts'
import { getViolations } from '../hos/violations.ts'
import { getBackgroundPoint } from '../location/tracker.ts'
import { restartApplication } from '../login/restartApplication.ts'
import { phone } from '../platform/phone.ts'
import { validateStructures } from '../recording/day/logDayFacts.ts'
import { closeMenus } from './menus/menus.ts'

/** Today's log, also in a moving truck. */
export async function goToELogPage(options: LogPageOptions = {}): Promise<void> {
  if (vehicleInMotion({ skipMotion: !build.canadaSpecific })) return
  const today = todayMidnight()
  void getViolations(today)
  if (!(await hasLog())) return startAnew()

  await openLog(today, options)
  if (configNumber('CURRENTLY_IN_INSPECT_MODE') !== 0 && validateStructures()) {
    await pushPage('elogrecap', { logDate: today })
  }
}

/** The log of a day that the driver picks. */
export async function addNewElog(): Promise<void> {
  const picked = await phone.dialogs.pickDate('Log day', calendarOf(Date.now())).answer
  if (picked !== 'cancelled') await openLog(instantOf(picked))
}

async function openLog(logDate: number, options: LogPageOptions = {}): Promise<void> {
  void getBackgroundPoint()
  await setCurrentLogDate(logDate)
  closeMenus()
  await goToElogEditPage({ logDate, ...options })
}

/** One that can't be read is there all the same. */
async function hasLog(): Promise<boolean> {
  const found = await db.tryRead('SELECT 1 FROM elog WHERE peopleid = ? LIMIT 1', [getPeopleID()])
  return !found.ok || found.value.length > 0
}

/** A first sign-in that the log never followed. */
async function startAnew(): Promise<void> {
  deviceLog('The Elog Table is Empty')
  await showMessage(
    'Not fully initialized. To Login the first time you must have a data connection. ',
    'NO DATA CONNECTION',
    'Ok',
  )
  await restartApplication()
}
