import { isSerialDevice } from '../../config/facts/engineDevice.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage } from '../../core/screen/prompts/messages.ts'
import { signal } from '../../core/signal.ts'
import { isEmpty } from '../../core/text/texts.ts'
import { MINUTE } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { readDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isWork } from '../../hos/duties.ts'
import { breakDue } from '../../hos/violations.ts'
import { connectAdapter } from '../../link_serial/connection/link.ts'
import { forgetPlace } from '../../location/track/keepPosition.ts'
import { findTown, keepTown } from '../../location/track/lastTown.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { type CountsAs, duty } from '../../records/log/duty.ts'
import { dutyPopup } from '../../records/log/dutyPopup.ts'
import { BY_DRIVER, DRIVING, type Duty, ON_DUTY, RECORDED, SLEEPER } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { locationAccess } from '../../records/route/locationAccess.ts'
import { setCurrentDuty } from '../dutyChange.ts'
import { tellUnstored } from '../tellUnstored.ts'
import { openToday } from './certificationGates.ts'
import { confirmTruck, mayChangeDuty } from './dutyGates.ts'
import { isBreakTooShort } from './takenBreak.ts'

export const dutyChosen = signal()

export type PopupChoice = {
  status: Duty
  takesBreak?: boolean
  countsAs?: CountsAs
}

/** Opens the pop-up, if the driver may change his duty now. */
export async function chooseCurrentDuty(): Promise<void> {
  if (!(await mayChangeDuty())) return
  Object.assign(dutyPopup, { showSelectDuty: true, ...lastTown() })
  // A fresh position may take half a minute, or never come. Until then the pop-up shows the last town.
  const [shown] = await Promise.all([showTown(lastTown()), getBackgroundPoint()])
  await showTown(shown)
}

type Town = ReturnType<typeof lastTown>

/** Looks the town up, and replaces the one that is `shown`. If the driver has typed another town meanwhile, that stays. */
async function showTown(shown: Town): Promise<Town> {
  await findTown()
  if (isTypedOver(shown)) return shown
  Object.assign(dutyPopup, lastTown())
  return lastTown()
}

const isTypedOver = (shown: Town) =>
  dutyPopup.dutyChangeLocationCity !== shown.dutyChangeLocationCity ||
  dutyPopup.dutyChangeLocationState !== shown.dutyChangeLocationState

const lastTown = () => ({
  dutyChangeLocationCity: lastPosition.city,
  dutyChangeLocationState: lastPosition.state,
})

export function hideCurrentDutyPopup(): void {
  dutyPopup.showSelectDuty = false
}

/** Changes the duty to the driver's choice, after all questions that must come before it. */
export async function saveCurrentDuty(choice: PopupChoice): Promise<void> {
  const { status, countsAs } = choice
  const isGoingToWork = status > SLEEPER
  const takesBreak = choice.takesBreak === true && (!build.liteVer || (await wantsBreak()))
  if (!(await isSettled(isGoingToWork))) return
  const since = status === duty.currentDuty ? {} : await openToday()
  hideCurrentDutyPopup()
  if (!since) return

  const from = duty.currentDuty
  keepTypedTown()
  if (isGoingToWork) {
    // The driver is only warned of a missing engine device that stays silent from now on.
    engineLink.lastPluginCheck = Date.now()
    if (from <= SLEEPER) void goToWork(status)
  }
  const eventStatus = status === DRIVING ? BY_DRIVER : RECORDED
  const stored = setCurrentDuty(status, { eventStatus, countsAs, takesBreak, ...since })
  void saveEldEdits(`SetCurrentDuty: SaveCurrentDuty Go On Duty duty set to ${status}`, { type: AUDIT_NOTE })
  dutyChosen.emit()
  await tellUnstored(await stored)
}

async function wantsBreak(): Promise<boolean> {
  const question = 'Do you want to start your 30 Minute Break?'
  return breakDue.isOwed && (await confirmMessage(question, '30 MINUTE BREAK', ['Yes', 'No'])) === 1
}

async function isSettled(isGoingToWork: boolean): Promise<boolean> {
  if (isEmpty(dutyPopup.dutyChangeLocationCity) || isEmpty(dutyPopup.dutyChangeLocationState)) {
    await showMessage('You must specify a location.', 'INVALID LOCATION', 'Ok')
    return false
  }
  if (!isGoingToWork) return true
  const truck = await confirmTruck()
  if (truck === 'wrong') hideCurrentDutyPopup()
  return truck === 'right' && (!isBreakTooShort() || (await leavesBreak()))
}

async function leavesBreak(): Promise<boolean> {
  const question = 'You have not completed your 30 minute break, are you sure you want to go back on duty?'
  const isSure = (await confirmMessage(question, 'INCOMPLETE BREAK', ['Yes', 'No'])) === 1
  if (!isSure) hideCurrentDutyPopup()
  return isSure
}

/** The driver has denied the app his position, and no engine device has told one for five minutes. */
export const isPlaceDenied = () => locationAccess.isDenied && isDue(lastPosition.at, 5 * MINUTE)

/** The town that the driver typed counts if there is no position, or only an old one of a place that he has left. */
function keepTypedTown(): void {
  if (lastPosition.lat) {
    if (!isPlaceDenied() || !isTypedOver(lastTown())) return
    forgetPlace()
  }
  keepTown({ city: dutyPopup.dutyChangeLocationCity, state: dutyPopup.dutyChangeLocationState })
}

async function goToWork(status: Duty): Promise<void> {
  if (isSerialDevice()) void connectAdapter()
  if (status !== ON_DUTY || !isConfigTrue('QUICK_START_ON_DUTY')) return
  if (!(await readDay(todayMidnight())).some(isWork)) void pushPage('startmyday')
}
