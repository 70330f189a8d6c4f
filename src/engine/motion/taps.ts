import { isWithOfficer } from '../../config/officer.ts'
import { record } from '../../core/record.ts'
import { confirmMessage } from '../../core/screen/prompts/messages.ts'
import { HOUR } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { phone } from '../../platform/phone.ts'
import { motion } from '../../records/engine/motion.ts'
import { whyNotNow } from './motionGate.ts'

/** A phone in the hand doesn't lie still. Repairs of the log also wait until its driver has finished. */
export function noteTap(): void {
  motion.lastUserTap = motion.stationary = Date.now()
}

const asked = record(() => ({ at: 0 }))

/** Call it after a tap: the driver is there to answer. At most once an hour, and never in a moving truck. */
export async function askForHighAccuracy(): Promise<void> {
  const mode = phone.position?.accuracyMode
  if (!mode || !isDue(asked.at, HOUR) || whyNotNow() || isWithOfficer()) return
  asked.at = Date.now()
  if ((await mode.askForHigh()) !== 'declined') return
  const question =
    "Kavrin will not operate properly unless the Location (GPS) Mode is set to 'High Accuracy'. Would you like to switch to the Location Settings page and do this manually?"
  if ((await confirmMessage(question, 'LOCATION MODE', ['Yes', 'No'])) === 1) mode.openSettings()
}
