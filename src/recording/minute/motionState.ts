import { setConfigSettingsStr } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { timeSince } from '../../core/time/timeSince.ts'
import { startMotionTest } from '../../engine/motion/motionTest.ts'
import { isTruckMoving, movesBesideLog } from '../../engine/motion/speeds.ts'
import { remembersDrives, speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { isTodayReady } from '../day/todayReady.ts'
import { watchSeat } from '../moves/seat.ts'
import { updateOnDutyToDrivingSinceStart } from '../unidentified/restartRepair.ts'
import { findUnidentifiedDriving } from '../unidentified/unidentifiedDriving.ts'
import { noteAwake } from './excessDriving.ts'

const { after } = ownTimers()

const seen = record(() => ({ besideLog: false }))

export function noteMotion(): void {
  void noteAwake()
  watchSeat()
  void setConfigSettingsStr('LAST_MOTION_STATE', isTruckMoving() ? 1 : 0)
  const wasBesideLog = seen.besideLog
  seen.besideLog = movesBesideLog()
  // The truck has moved beside the log, and stands now. This shows the driver the drive that his log lacks.
  if (wasBesideLog && !seen.besideLog) after('drive beside the log', MINUTE, findUnidentifiedDriving)
  const { lastStartDriveCheck } = motion
  if (lastStartDriveCheck && timeSince(lastStartDriveCheck) < 10 * MINUTE) void goOnDriving()
}

/** The app ended in a moving truck. It finds out whether the truck still drives, and whether it drove in between. */
async function goOnDriving(): Promise<void> {
  const isBroadcasting = speedBroadcasting()
  const hasToldAll = engineLink.readyForContinuousDriveCheck || !remembersDrives()
  if (isBroadcasting && !(hasToldAll && isTruckMoving())) return
  await isTodayReady()
  startMotionTest()
  // Without the engine's speed, the motion test finds by the phone that the driver drives.
  if (isBroadcasting || duty.currentDuty === DRIVING) await updateOnDutyToDrivingSinceStart()
}
