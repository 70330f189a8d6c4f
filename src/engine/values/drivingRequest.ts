// "Are you currently driving?": until it is answered or has run out, a slow truck's speed doesn't count.
import { formatDate } from '../../core/dateTexts.ts'
import { record } from '../../core/record.ts'
import { modalHideMessage, modalShowMessage, setModalMsg2 } from '../../core/screen/prompt.ts'
import { ownTimers } from '../../core/timers.ts'
import { SECOND } from '../../core/units.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { obdData } from '../../records/engine/obdData.ts'

const { every, cancel, isRunning } = ownTimers()

const COUNTDOWN = 'countdown'
const YES = 1

/** Another prompt may take its place: the countdown goes on then. */
const request = record(() => ({ isShown: false }))

export const isDrivingRequestOpen = () => isRunning(COUNTDOWN)

const countdownText = (seconds: number) => `Moving to driving in ${seconds} seconds.`

export async function waitForDrivingRequest(secsRemaining: number): Promise<void> {
  let left = secsRemaining
  every(COUNTDOWN, SECOND, () => {
    if (--left <= 0) letSpeedThrough()
    else if (request.isShown) setModalMsg2(countdownText(left))
  })
  request.isShown = true
  const { button } = await modalShowMessage({
    title: 'MOTION DETECTED',
    msg: 'Are you currently driving?',
    msg2: countdownText(left),
    buttons: ['Yes', 'No'],
  })
  request.isShown = false
  if (button === 0) return

  if (button === YES) letSpeedThrough()
  else closeDrivingRequest()
  const said = button === YES ? 'accepted' : 'rejected'
  await saveEldEdits(`Driver ${said} driving at ${formatDate(Date.now(), 7)}`, { type: AUDIT_NOTE })
}

function letSpeedThrough(): void {
  closeDrivingRequest()
  obdData.lastTruckSpeed = obdData.rawSpeed
}

export function closeDrivingRequest(): void {
  cancel(COUNTDOWN)
  if (request.isShown) modalHideMessage()
}
