import { setConfigSettingsStr } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isTruckMoving, movesBesideLog } from '../../engine/motion/speeds.ts'
import { watchSeat } from '../moves/seat.ts'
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
}
