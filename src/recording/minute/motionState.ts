import { setConfigSettingsStr } from '../../config/settings.ts'
import { MINUTE } from '../../core/text/units.ts'
import { startMotionTest } from '../../engine/motion/motionTest.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { linkEngineSoon } from '../../link_wifi_ble/engineLink.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { isTodayReady } from '../day/todayReady.ts'
import { updateOnDutyToDrivingSinceStart } from '../unidentified/restartRepair.ts'
import { noteAwake } from './excessDriving.ts'

export function noteMotion(): void {
  void noteAwake()
  void setConfigSettingsStr('LAST_MOTION_STATE', isMoving() ? 1 : 0)
  const { lastStartDriveCheck } = motion
  if (lastStartDriveCheck && Date.now() - lastStartDriveCheck < 10 * MINUTE) void goOnDriving()
}

const isMoving = () => isTruckMoving(motion.gpsMotionThreshHold)

/** The app ended in a moving truck: it finds out whether the truck still drives, and has driven meanwhile. */
async function goOnDriving(): Promise<void> {
  const { speedBroadcasting } = obdData
  if (speedBroadcasting && !(engineLink.readyForContinuousDriveCheck && isMoving())) return
  await isTodayReady()
  startMotionTest()
  if (speedBroadcasting) await updateOnDutyToDrivingSinceStart()
  else linkEngineSoon()
}
