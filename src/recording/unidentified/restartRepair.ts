import { db } from '../../config/db.ts'
import { isConfigTrue, setConfigSettingsStr } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { setCurrentLogDate } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { remembersDrives } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { isTeamToday } from '../../records/route/routeData.ts'
import { IS_MOVING } from '../../records/rows/engine/periodic.ts'
import { addDriving } from './addDriving.ts'
import { type Drive, hasDrivenOn, placesOfDrive, unbrokenDrive } from './provenDriving.ts'

/** An app that starts in a moving truck puts its driver On Duty. If the engine's records show that he drove on, that becomes driving. */
export async function updateOnDutyToDrivingSinceStart(): Promise<void> {
  // Under the older rule for recorders, the driver may enter missing driving himself.
  if (isConfigTrue('ALLOW_DRIVE_UPDATE')) return closeRepair()
  const restart = { endedAt: motion.initialLastTimeInApp, today: todayMidnight(), now: Date.now() }
  // After ten minutes and more, a device with a memory lists the drive as unidentified, and the driver is asked. Without one the log is
  // repaired here, unless a co-driver may have driven.
  const isLong = motion.lastStartDriveCheck - restart.endedAt >= 10 * MINUTE
  if (isLong && (remembersDrives() || isTeamToday())) return closeRepair()
  const records = await db.read<{ at: number; isMoving: number }>(
    `SELECT transtime AS at, ${IS_MOVING} AS isMoving FROM periodic
     WHERE peopleid = ? AND transtime >= ? AND transtime < ? ORDER BY transtime`,
    [getPeopleID(), restart.endedAt, restart.now],
  )
  const isUnheard = !remembersDrives() || records.length === 0
  const drive = isUnheard ? unheardDrive(restart) : unbrokenDrive(records, restart.now)
  if (!drive) return

  const town = { city: lastPosition.city, state: lastPosition.state }
  const outcome = await addDriving(restart.today, (rows) =>
    placesOfDrive(rows, drive, restart).map((span) => ({ ...span, ...town })),
  )
  if (outcome !== 'failed') closeRepair()
  if (outcome !== 'changed') return
  const times = `${formatDate(drive.firstMinute, 'YYYY-MM-DD HH:mm:ss')}, ${formatDate(drive.lastMinute, 'YYYY-MM-DD HH:mm:ss')}`
  await saveEldEdits(`Insert Driving from History for app restart ${times}`, { type: AUDIT_NOTE })
  await setCurrentLogDate(restart.today)
}

/** Of a truck without records: its odometer proves the drive. */
function unheardDrive({ endedAt, now }: { endedAt: number; now: number }): Drive | undefined {
  const [before, after] = [motion.initialTruckDistance, obdData.lastTruckDistance]
  const miles = before > 0 && after > 0 ? after - before : 0
  return hasDrivenOn(now - endedAt, miles)
    ? { firstMinute: roundLastMin(endedAt), lastMinute: roundLastMin(now) }
    : undefined
}

/** The log has the rest of the drive, or needs none. */
export function closeRepair(): void {
  if (motion.lastStartDriveCheck === 0) return
  motion.lastStartDriveCheck = 0
  void setConfigSettingsStr('DRIVE_LEFT_AT', 0)
}
