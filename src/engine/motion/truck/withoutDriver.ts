// A truck that moves while nobody is signed in.
import { getLoginStatus } from '../../../config/signIn.ts'
import { deviceLog } from '../../../core/deviceLog.ts'
import { record } from '../../../core/record.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { isDue } from '../../../core/time/timeSince.ts'
import { isTruckMoving } from '../speeds.ts'

/** A phone that is slower than this needn't be in a truck. */
const PHONE_MPH = 40

const noDrive = () => ({ startMovingNoDriver: 0, reportedMovingNoDriver: 0 })
const drive = record(noDrive)

/** One line in the device log for each such drive. */
export function watchMotionWithoutDriver(): void {
  if (getLoginStatus() || !isTruckMoving(PHONE_MPH)) return void Object.assign(drive, noDrive())
  drive.startMovingNoDriver ||= Date.now()
  if (drive.reportedMovingNoDriver || !isDue(drive.startMovingNoDriver, MINUTE)) return
  deviceLog('IN motion logged out:', 'always')
  drive.reportedMovingNoDriver = Date.now()
}
