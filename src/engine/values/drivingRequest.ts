// Asks the driver "Are you currently driving?". A slow truck's speed doesn't count until he says yes, or the countdown ends.

import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { obdData } from '../../records/engine/obdData.ts'

const { every, cancel, isRunning } = ownTimers()

const COUNTDOWN = 'countdown'
const YES = 1

/** A driver who has said no isn't asked again for this time. */
const REST = 5 * MINUTE

const request = record<{ asked?: RaisedPrompt; rejectedAt: number }>(() => ({ rejectedAt: 0 }))

/** True while the question is open, and for five minutes after a no. Meanwhile a slow truck's speed doesn't count. */
export const holdsSpeed = () => isRunning(COUNTDOWN) || !isDue(request.rejectedAt, REST)

const countdownText = (seconds: number) => text('Moving to driving in {0} seconds.', seconds)

export async function waitForDrivingRequest(secsRemaining: number): Promise<void> {
  let left = secsRemaining
  const asked = raisePrompt({
    title: 'MOTION DETECTED',
    msg: 'Are you currently driving?',
    msg2: countdownText(left),
    buttons: ['Yes', 'No'],
    evenInMotion: true,
  })
  request.asked = asked
  every(COUNTDOWN, SECOND, () => (--left > 0 ? asked.setMsg2(countdownText(left)) : letSpeedThrough()))

  const { button } = await asked.answer
  if (button === 0) return
  if (button === YES) letSpeedThrough()
  else {
    closeDrivingRequest()
    request.rejectedAt = Date.now()
  }
  const said = button === YES ? 'accepted' : 'rejected'
  await saveEldEdits(`Driver ${said} driving at ${formatDate(Date.now(), 'YYYY-MM-DD HH:mm:ss')}`, {
    type: AUDIT_NOTE,
  })
}

function letSpeedThrough(): void {
  closeDrivingRequest()
  obdData.lastTruckSpeed = obdData.rawSpeed
}

export function closeDrivingRequest(): void {
  cancel(COUNTDOWN)
  request.asked?.withdraw()
  request.asked = undefined
}
