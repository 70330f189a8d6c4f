// Adds the unidentified driving of a driver's truck to his log by itself, if his carrier wants that.
import { showAndReadMessage } from '../../config/notices.ts'
import { configNumber, isConfigTrue } from '../../config/settings.ts'
import { getLoginStatus } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight, twoWeeksAgo } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import {
  type DayRow,
  dutyAt,
  isDutyRow,
  isMoveRow,
  isRecordedDriving,
  outsideOf,
} from '../../elog/rows/dayRows.ts'
import { truckAt } from '../../elog/rows/dutyRow.ts'
import { whyNotNow } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'
import {
  REJECTED,
  setDrives,
  type UnassignedDrive,
  unassignedDriving,
} from '../../records/log/unassignedDriving.ts'
import { hasCoDriver, routeData } from '../../records/route/routeData.ts'
import { unLockELog } from '../popup/certificationGates.ts'
import { addDriving } from './addDriving.ts'

const { after } = ownTimers()

const MOST_DAYS = 7
const daysToUpdate = () => Math.min(configNumber('NUM_DAYS_PAST_UNIDENTIFIED_UPDATE'), MOST_DAYS)

/** The truck of the day's manifest, or 0. */
export const tractorOf = (day: number) => Number(routeData.manifest[day]?.RouteTracktorID) || 0

export const isTeamsDay = (day: number) => day in routeData.manifest && hasCoDriver(routeData.manifest[day])

/** Today first, then one day further back every ten seconds. */
export async function updatePastUnidentifiedDriving(daysBack = 0): Promise<void> {
  if (!getLoginStatus() || daysBack >= daysToUpdate()) return
  await checkAndUpdateTodayDriving(dayDelta(todayMidnight(), -daysBack))
  after('the day before', 10 * SECOND, () => void updatePastUnidentifiedDriving(daysBack + 1))
}

/** Adds the newest unidentified stretch of the day, and calls itself for the next one. */
export async function checkAndUpdateTodayDriving(day = currentLogDate()): Promise<void> {
  // `ALLOW_DRIVE_UPDATE`: the driver may edit his driving. Then the app adds none by itself.
  if (build.vexaeld || isConfigTrue('ALLOW_DRIVE_UPDATE') || daysToUpdate() === 0 || day < twoWeeksAgo())
    return
  const rows = await readDay(day)
  const hasDriven = rows.some(({ status }) => status === DRIVING)
  if (!hasDriven && configNumber('UPDATE_UNIDENTIFIED_FOR_DAY_NO_DRIVING') !== 1) return

  const stretch = stretchesOfDriver(day, rows).findLast((one) => placeOfStretch(rows, one))
  if (!stretch || ((await checkElogLock(day)) && !(await uncertify(day)))) return
  if (await add(stretch))
    after(`next stretch of ${day}`, SECOND / 2, () => void checkAndUpdateTodayDriving(day))
}

/** The stretches that only this driver can have driven. On a day with a co-driver there are none. */
function stretchesOfDriver(day: number, rows: ElogRow[]): UnassignedDrive[] {
  if (!(day in routeData.manifest) || isTeamsDay(day)) return []
  return unassignedDriving.drives.filter(
    ({ DRIVEDAY, assetid, startTime, reviewed }) =>
      DRIVEDAY === day && assetid === truckAt(rows, startTime) && reviewed !== REJECTED,
  )
}

async function uncertify(day: number): Promise<boolean> {
  // `whyNotNow`, not `mustWait`: the driver has tapped nothing, and needs no message.
  if (configNumber('UPDATE_UNIDENTIFIED_FOR_CERTIFIED') !== 1 || whyNotNow()) return false
  if ((await unLockELog(day, { quiet: true })) !== 'unlocked') return false
  const message =
    'Log for {0} has been uncertified to add missing driving records. Please review it and re-certify.'
  const date = formatDate(day, 'MM/DD/YYYY')
  await saveEldEdits(message.replace('{0}', date), { type: AUDIT_NOTE })
  showAndReadMessage(text(message, date))
  return true
}

/** The log tells a drive up to `from`: the driver's last phone hadn't sent its end yet. The engine's records tell that. */
export async function addEndOfDrive(from: number, truck?: number): Promise<void> {
  const rows = await readDay(dayDelta(from, 0))
  const hasDriven = rows.some((row) => isRecordedDriving(row) && row.endtime === from)
  const end = unassignedDriving.drives.find(
    ({ startTime, assetid }) => startTime === from && assetid === truck,
  )
  if (hasDriven && end) await add(end)
}

async function add(stretch: UnassignedDrive): Promise<boolean> {
  const { startTime, endTime } = stretch
  const outcome = await addDriving(stretch, (rows) => placeOfStretch(rows, stretch))
  if (outcome !== 'changed') return false
  setDrives(
    unassignedDriving.drives.filter(
      (other) => other.startTime !== startTime || other.assetid !== stretch.assetid,
    ),
  )
  const note = `Insert Driving from History ${formatDate(startTime, 'YYYY-MM-DD HH:mm:ss')}, ${formatDate(endTime, 'YYYY-MM-DD HH:mm:ss')}`
  await saveEldEdits(note, { type: AUDIT_NOTE, logDate: startTime })
  return true
}

/**
 * The part of a duty that an unidentified drive takes. It ends a minute later, if the log goes so far: 10:00-10:20 becomes 10:00-10:21.
 * Undefined if the log has no duty at its start, or driving.
 */
export function placeOfStretch(rows: DayRow[], { startTime, endTime }: UnassignedDrive): DayRow | undefined {
  const running = dutyAt(rows, startTime)
  if (!running) return undefined
  const logged = Math.max(endTime, ...rows.filter(isDutyRow).map((row) => row.endtime))
  const place = { ...running, starttime: startTime, endtime: Math.min(endTime + MINUTE, logged) }
  const told = rows.filter((row) => isRecordedDriving(row) || isMoveRow(row))
  return outsideOf(place, told).find(({ starttime }) => starttime === startTime)
}
