import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { dutyAfterDriving } from '../../engine/motion/motionTest.ts'
import { sleepNoticed } from '../../engine/wishes.ts'
import { phoneMotion } from '../../location/motionSpeed.ts'
import { countUntilStood } from '../../location/track/gpsOdometer.ts'
import { duty, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { DRIVING, SLEEPER } from '../../records/log/elogRow.ts'
import { beforePause } from '../../records/route/lastPosition.ts'
import { become } from '../dutyChange.ts'
import { isSamePresent, nextPresent, present } from '../present.ts'

const seen = record(() => ({ inYardAt: 0 }))

/** The truck has come into a yard of the route, or has left it. */
export async function followYard(yard: 'in yard' | 'left yard'): Promise<void> {
  if (yard === 'in yard') {
    // What he drives there is his truck's way. While he only stands there, he may have come in another car.
    if (duty.moveType === IN_YARD_MOVE && phoneMotion(Date.now() - MINUTE) === 'moves') countUntilStood()
    seen.inYardAt = Date.now()
  }
  // He has just gone off duty. He only pulls up once more, or his co-driver drives.
  if (duty.currentDuty === DRIVING && dutyAfterDriving().duty <= SLEEPER) return
  // The position service also speaks while the phone sleeps. What changes nothing doesn't end that sleep.
  const doing = present()
  if (isSamePresent(doing, nextPresent(doing, { yard }))) return
  sleepNoticed.emit()
  // Who is on the road as his phone wakes, or his app is started again, has left the yard before that. If he was seen there since, he has
  // left it after that.
  const { at, until } = beforePause
  const isUnseen = yard === 'left yard' && !isDue(until, MINUTE)
  const change = become({ yard }, isUnseen ? { at: Math.max(at, seen.inYardAt) } : {})
  await saveEldEdits(`SetCurrentDuty: SaveGIS duty set to ${duty.currentDuty}`, { type: AUDIT_NOTE })
  await change
}
