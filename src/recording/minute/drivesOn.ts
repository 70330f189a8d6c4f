import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { phoneMotion } from '../../location/motionSpeed.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { DRIVES_ON } from './runningDuty.ts'

const { cancel, every } = ownTimers()

const TIMER = 'drive that may go on'

/**
 * The app was restarted while its driver drove. It has him On Duty until it sees the truck move, and its log lacks a minute of the drive
 * until that is repaired. Meanwhile the screen shows Driving, for two minutes at most, or until the truck is known to stand.
 */
export function showDriving(endedAt: number): void {
  const startedAt = Date.now()
  if (isDue(endedAt, DRIVES_ON)) return
  duty.seemsDriving = true
  every(TIMER, SECOND, () => {
    const isRepaired = motion.lastStartDriveCheck === 0
    const isOver = duty.currentDuty === DRIVING ? isRepaired : standsSince(startedAt)
    if (isOver || isDue(startedAt, 2 * MINUTE)) duty.seemsDriving = false
    if (!duty.seemsDriving) cancel(TIMER)
  })
}

const standsSince = (startedAt: number) =>
  obdData.speedHeardAt >= startedAt
    ? !isTruckMoving()
    : obdData.ignitionOn === false || phoneMotion(startedAt) === 'stands'
