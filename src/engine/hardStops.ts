// The engine's speed and the phone's sensor may both show a hard stop. It is reported once.

import { SECOND } from '../core/text/units.ts'
import { todayMidnight } from '../core/time/clock.ts'
import { msToHHMMSS } from '../core/time/dateTexts.ts'
import { ownTimers } from '../core/time/timers.ts'
import { isDue } from '../core/time/timeSince.ts'
import { HARD_STOP, saveEldEdits } from '../elog/events/eldEvents.ts'
import { motion } from '../records/engine/motion.ts'
import { sampleUploadWished } from './wishes.ts'

const { after } = ownTimers()

/** `details` is called only after `wait`, so that it can tell the end of the braking, too. False if the stop was noted already. */
export function noteHardStop(details: () => string, wait = 5 * SECOND): boolean {
  if (!isDue(motion.lastHardChange, 10 * SECOND)) return false
  motion.lastHardChange = Date.now()
  motion.hardBrakingEvent = true
  after('notice', 30 * SECOND, () => (motion.hardBrakingEvent = false))
  after('report', wait, () => {
    const message = `Hard Stop Detected at ${msToHHMMSS(Date.now() - todayMidnight())}`
    void saveEldEdits(message, { type: HARD_STOP, eventDetails: details() })
    sampleUploadWished.emit()
  })
  return true
}
