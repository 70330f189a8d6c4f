import { dutySince } from '../../config/facts/dutySince.ts'
import { noteSilence, type Silence } from '../../config/facts/silences.ts'
import { isConfigTrue, noteSettings, setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { record } from '../../core/record.ts'
import { MINUTE } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { hasSlept } from '../../elog/fillEldGaps.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { recordUnheardMotion, recordUntoldMotion } from '../../engine/engineRows.ts'
import { isOnTheMove, lastMovedAt } from '../../engine/motion/motionTest.ts'
import { isTruckMoving, movesBesideLog } from '../../engine/motion/speeds.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { afterPause, hasDrivenOn } from '../../records/log/pause.ts'
import { beforePause, lastPosition, notePause } from '../../records/route/lastPosition.ts'
import { BY_NOBODY, getCurrentOdometer, isTeamToday, routeData } from '../../records/route/routeData.ts'
import { isClockBehind, waitForClock } from '../clock/trustedClock.ts'
import { lookBackLater, standOfTruck } from '../day/askUntold.ts'
import { become } from '../dutyChange.ts'
import { watchSeat } from '../moves/seat.ts'
import { minuteEnd } from '../todaysLog.ts'
import { findUnidentifiedDriving } from '../unidentified/unidentifiedDriving.ts'

const { after } = ownTimers()

const seen = record(() => ({ stand: standOfTruck(), odometer: getCurrentOdometer(), besideLog: false }))

/** Call it every 30 seconds. */
export function noteMotion(): void {
  void noteAwake()
  watchSeat()
  noteSettings({ LAST_MOVED_AT: lastMovedAt() })
  void setConfigSettingsStr('LAST_MOTION_STATE', Number(isTruckMoving()))
  const wasBesideLog = seen.besideLog
  seen.besideLog = movesBesideLog()
  if (seen.besideLog) recordUntoldMotion()
  // The truck has moved beside the log, and stands now. This shows the driver the drive that his log lacks.
  if (wasBesideLog && !seen.besideLog) after('drive beside the log', MINUTE, findUnidentifiedDriving)
}

/** Notes that the app is awake. Its timers call this, and whoever changes what the driver does. */
export async function noteAwake(): Promise<void> {
  if (isClockBehind()) return waitForClock()
  const { lastAwakeAt } = appState
  const isSleepOver = hasSlept() && getPeopleID() > 0
  appState.lastAwakeAt = Date.now()
  // A phone that wakes may have heard the truck before this.
  const { stand, odometer } = seen
  if (lastAwakeAt > 0 && isDue(lastAwakeAt, MINUTE)) endPause(lastAwakeAt, stand, odometer)
  Object.assign(seen, { stand: standOfTruck(), odometer: getCurrentOdometer() })
  if (!isSleepOver) return
  await endSleep(lastAwakeAt, stand)
  if (isConfigTrue('RESTART_APP_ON_EXTENDED_SLEEP')) phone.lifeCycle.reload()
}

/** The phone slept, or no app ran. In a minute it knows how far it has come. */
export function endPause(...before: Parameters<typeof notePause>): void {
  notePause(...before).movedAt = lastMovedAt()
  after('unheard drive', MINUTE, recordUnheardDrive)
}

/** The truck may have moved beside the log when the phone fell silent. */
async function recordUnheardDrive(): Promise<void> {
  const { at, until } = beforePause
  const way = milesApart(beforePause, lastPosition)
  if (way < 1 || !hasDrivenOn(until - at, way)) return
  const isUntold = await recordUnheardMotion(at, isTruckMoving() ? Date.now() : until)
  if (isUntold) await findUnidentifiedDriving()
}

async function endSleep(sleptAt: number, stand: Silence['stand']): Promise<void> {
  const did = { ...duty, duty: duty.currentDuty, since: dutySince() ?? 0, movedAt: lastMovedAt() }
  const hasDriven = did.duty === DRIVING && (isOnTheMove() || did.movedAt < did.since)
  after('drives during the sleep', MINUTE, findUnidentifiedDriving)
  noteSilence({ from: sleptAt, until: Date.now(), hasDriven, stand })
  lookBackLater()
  // A phone that stands tells its next position minutes later.
  void getBackgroundPoint()
  const isWheelOpen = isTeamToday() && routeData.seatSaidBy === BY_NOBODY
  const doing = afterPause(did, { from: minuteEnd(sleptAt), to: Date.now(), isSleep: true, isWheelOpen })
  if (doing === did) return
  const logged = become({ afterPause: doing }, { at: doing.since })
  if (did.duty === DRIVING) await noteEndOfDrive(sleptAt)
  await logged
}

async function noteEndOfDrive(sleptAt: number): Promise<void> {
  const minutes = Math.floor((Date.now() - sleptAt) / MINUTE)
  const text = `App went to sleep for ${minutes} minutes and resumed at ${formatDate(Date.now(), 'MM/DD/YYYY')}, updating to ${getStatusDesc(duty.currentDuty)?.toLowerCase()}`
  await saveEldEdits(text, { type: AUDIT_NOTE })
}
