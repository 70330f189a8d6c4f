import { isConfigTrue } from '../config/settings.ts'
import { formatDate } from '../core/dateTexts.ts'
import { after } from '../core/timers.ts'
import { MINUTE } from '../core/units.ts'
import { AUDIT_NOTE, saveEldEdits } from '../elog/eldEvents.ts'
import { hasSleptWhileDriving } from '../elog/fillEldGaps.ts'
import { startMotionTest } from '../engine/motionTest.ts'
import { phone } from '../platform/phone.ts'
import { ON_DUTY } from '../records/elogRow.ts'
import { motion } from '../records/motion.ts'
import { routeData } from '../records/routeData.ts'
import { setCurrentDuty } from './dutyChange.ts'
import { getUnassignedDrivingFromLocal } from './unidentifiedDriving.ts'

/** Nobody drives while the phone sleeps: driving ends some minutes after its last one, and the driver is on duty. */
export async function checkForExcessDriving(): Promise<void> {
  if (!hasSleptWhileDriving()) return startMotionTest()
  const now = Date.now()
  const minutes = Math.floor((now - motion.lastStartMotionTest) / MINUTE)
  const text = `App went to sleep for ${minutes} minutes and resumed at ${formatDate(now, 5)}, updating to on duty`
  await setCurrentDuty(ON_DUTY)
  await saveEldEdits(text, { type: AUDIT_NOTE })
  if (isConfigTrue('RESTART_APP_ON_EXTENDED_SLEEP')) return phone.lifeCycle.reload()
  after('driving while the phone slept', MINUTE, () =>
    getUnassignedDrivingFromLocal(routeData.routeTractorID),
  )
}
