import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { wait } from '../../core/time/timers.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { fillEldGaps } from '../../elog/fillEldGaps.ts'
import { phoneMotion, saveGPSPoint } from '../../location/motionSpeed.ts'
import { getGeolocationCoordinates } from '../../location/tracker.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty } from '../../records/log/duty.ts'
import { BY_DRIVER, DRIVING, ON_DUTY, RECORDED } from '../../records/log/elogRow.ts'
import { dutyWished, minutesWished } from '../wishes.ts'

/** The truck moves. Driving is added only to a log that is up to date, or else with the next tick: what it lacks is told first. */
export async function beginDriving(isStillWatched: () => boolean): Promise<void> {
  const { currentDuty, moveType } = duty
  const at = Date.now()
  addToLog('StartMotionTest: the truck moves')
  minutesWished.emit()
  await fillEldGaps(todayMidnight(), { force: true })
  const [isLeft] = await Promise.all([isLeftBehind(), wait(500)])
  if (isLeft) return
  if (!(await isLogCurrent())) return
  // What the driver has chosen meanwhile, a yard move perhaps, is the next tick's to judge.
  if (duty.currentDuty !== currentDuty || duty.moveType !== moveType || !isStillWatched()) return

  const { speedBroadcasting } = obdData
  dutyWished.emit({ to: DRIVING, eventStatus: speedBroadcasting ? RECORDED : BY_DRIVER, at })
  await saveEldEdits(
    `SetCurrentDuty: StartMotionTest duty set to 2 due to motion, speed broadcasting = ${speedBroadcasting ? 'Yes' : 'No'}`,
    { type: AUDIT_NOTE },
  )
}

/** Another one drives the truck away from him. A phone that can't tell whether it moves believes the engine. */
async function isLeftBehind(): Promise<boolean> {
  if (!obdData.speedBroadcasting) return false
  const askedAt = Date.now()
  const fix = await getGeolocationCoordinates({ timeoutMs: 5 * SECOND, highAccuracy: true })
  if (fix) saveGPSPoint(fix)
  return phoneMotion(askedAt) === 'stands'
}

/** What a clock that ran ahead has left in the future doesn't count. */
const LATEST = `SELECT endtime FROM elog WHERE peopleid = ? AND status BETWEEN 0 AND ${ON_DUTY} AND starttime <= ?
  ORDER BY starttime DESC LIMIT 1`

async function isLogCurrent(): Promise<boolean> {
  const read = await db.tryRead<{ endtime: number }>(LATEST, [getPeopleID(), Date.now()])
  const end = (read.ok && read.value[0]?.endtime) || 0
  const today = todayMidnight()
  // In the day's last minute the running row ends at the next midnight.
  return end >= today && end <= dayDelta(today, 1) && Date.now() - end < 3 * MINUTE
}
