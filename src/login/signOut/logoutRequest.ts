import { driverHasPhone, isWithOfficer } from '../../config/officer.ts'
import { record } from '../../core/record.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { APP_EVENT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { text } from '../../i18n/text.ts'
import { appState } from '../../records/app/appState.ts'
import { isEnding } from '../nextRun/restartOnWish.ts'
import { type ForcedLogOut, logOut } from './logOut.ts'

const { every, cancel } = ownTimers()

const COUNTDOWN = 'countdown'
const SLOW_MPH = 5
const MESSAGE =
  'An Automatic Logout Has Been Requested. Tap LOGOUT to go Off-Duty and Logout or CANCEL to stay logged in. Otherwise your status will be set to Off-Duty and you will be logged out automatically.'
const IN_MOTION = 'You cannot access this feature while the vehicle is in motion'

type Outcome = 'accepted' | 'rejected' | 'expired' | 'hidden'

/** A second order that comes during the countdown is ignored. */
const state = record(() => ({ isAsking: false }))

/** The office orders the driver's sign-out. He has `seconds` to refuse. */
export async function logoutRequest({
  seconds,
  ...order
}: ForcedLogOut & { seconds: number }): Promise<void> {
  if (state.isAsking || isEnding()) return
  state.isAsking = true
  // Waits until no officer reads the log.
  await driverHasPhone()
  const outcome = await askDriver(seconds).finally(() => {
    state.isAsking = false
  })
  if (outcome === 'hidden') return
  if (outcome === 'rejected') return note('Automatic logout request rejected by the driver at')
  // The driver may have set off during the countdown.
  if (isTruckMoving(SLOW_MPH)) {
    if (outcome === 'accepted') void showMessage(IN_MOTION, 'VEHICLE IN MOTION', 'Ok')
    return note('Cannot automatically logout a driver while they are in motion at')
  }
  if (outcome === 'accepted') {
    await note('Automatic logout request accepted by the driver at')
    return logOut(order)
  }
  const leaving = logOut(order)
  await note('Driver automatic logout attempt at')
  return leaving
}

const note = (text: string) =>
  saveEldEdits(`${text} ${formatDate(Date.now(), 'HH:mm:ss')}`, { type: APP_EVENT })

async function askDriver(seconds: number): Promise<Outcome> {
  const { answer, setMsg2, withdraw } = raisePrompt({
    title: 'AUTO LOGOUT',
    msg: MESSAGE,
    msg2: text('Automatic Logout in {0} seconds.', seconds),
    buttons: ['Logout', 'Cancel'],
    isUrgent: true,
  })
  let left = seconds
  every(COUNTDOWN, SECOND, () => {
    // The driver has begun to sign out himself.
    if (appState.logoutInProcess) return withdraw()
    if (isWithOfficer()) return
    left--
    setMsg2(text('Logging out in {0} seconds.', left))
    if (left <= 0) withdraw()
  })
  const { button } = await answer
  cancel(COUNTDOWN)
  if (button > 0) return button === 1 ? 'accepted' : 'rejected'
  return left <= 0 ? 'expired' : 'hidden'
}
