// A hard stop is told once, whether the engine or the phone has felt it.
import { todayMidnight } from '../core/clock.ts'
import { secondsToHHMMSS } from '../core/dateTexts.ts'
import { ownTimers } from '../core/timers.ts'
import { SECOND } from '../core/units.ts'
import { HARD_STOP, saveEldEdits } from '../elog/events/eldEvents.ts'
import { motion } from '../records/engine/motion.ts'
import { sampleUploadWished } from './wishes.ts'

const { after } = ownTimers()

/** `details` is asked some seconds later, so that it shows the end of the braking too. */
export function noteHardStop(details: () => string): void {
  if (Date.now() - motion.lastHardChange <= 10 * SECOND) return
  motion.lastHardChange = Date.now()
  motion.hardBrakingEvent = true
  after('notice', 30 * SECOND, () => (motion.hardBrakingEvent = false))
  after('report', 5 * SECOND, () => {
    const message = `Hard Stop Detected at ${secondsToHHMMSS(Date.now() - todayMidnight())}`
    void saveEldEdits(message, { type: HARD_STOP, eventDetails: details() })
    sampleUploadWished.emit()
  })
}
