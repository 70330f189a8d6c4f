import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { readDay } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { aboard, noteWay } from '../../location/aboard.ts'
import { phoneMotion } from '../../location/motionSpeed.ts'
import { getGeolocationCoordinates } from '../../location/tracker.ts'
import { speedBroadcasting } from '../../records/engine/engineHeard.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { duty } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, RECORDED } from '../../records/log/elogRow.ts'
import { dutyWished, minutesWished } from '../wishes.ts'

/** The truck moves. Driving begins only in a log that is up to date: missing minutes are added first, and the next tick tries again. */
export async function beginDriving(isStillWatched: () => boolean): Promise<void> {
  const { currentDuty, moveType } = duty
  const at = Date.now()
  // A phone that shares its Wi-Fi between device and internet may leave the device's in the next second.
  const isBroadcasting = speedBroadcasting()
  addToLog('StartMotionTest: the truck moves')
  minutesWished.emit()
  await fillEldGaps(todayMidnight(), { force: true })
  // Nothing tells when the wished minutes are in the log: they get half a second.
  const [isLeft] = await Promise.all([isLeftBehind(), wait(500)])
  if (isLeft) return
  if (!(await isLogCurrent())) return
  // The driver has chosen something else meanwhile, perhaps a yard move. The next tick judges that.
  if (duty.currentDuty !== currentDuty || duty.moveType !== moveType || !isStillWatched()) return

  dutyWished.emit({ to: DRIVING, eventStatus: isBroadcasting ? RECORDED : BY_DRIVER, at })
  await saveEldEdits(
    `SetCurrentDuty: StartMotionTest duty set to 2 due to motion, speed broadcasting = ${isBroadcasting ? 'Yes' : 'No'}`,
    { type: AUDIT_NOTE },
  )
}

/** Whether somebody else drives the truck away: the engine moves, and the driver's phone stands. Without a position, the engine counts. */
export async function isLeftBehind(): Promise<boolean> {
  if (!speedBroadcasting()) return false
  const askedAt = Date.now()
  const fix = await getGeolocationCoordinates({ timeoutMs: 5 * SECOND, highAccuracy: true })
  if (fix) noteWay(fix)
  return !aboard(phoneMotion(askedAt))
}

async function isLogCurrent(): Promise<boolean> {
  const today = todayMidnight()
  // Rows in the future don't count. A phone clock that ran ahead has left them.
  const last = (await readDay(today)).findLast((row) => isDutyRow(row) && row.starttime <= Date.now())
  // In the day's last minute the running row ends at the next midnight.
  return last !== undefined && last.endtime <= dayDelta(today, 1) && Date.now() - last.endtime < 3 * MINUTE
}
