import { db } from '../../config/db.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { checkElogLock } from '../../elog/certification.ts'
import type { DayChange } from '../../elog/changeDay.ts'
import { eldEdit, saveEldEvent } from '../../elog/events/eldEvents.ts'
import type { DayRow } from '../../elog/rows/dayRows.ts'
import { addDriving } from '../../recording/unidentified/addDriving.ts'
import { placeOfStretch } from '../../recording/unidentified/missedDriving.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { ACCEPTED, REJECTED, type UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { decision } from './decisions.ts'

/** `unchanged`: the driver's answer is stored, but the log had nothing to change. `other truck`: why the log refused. */
export type Assigned = DayChange | 'other truck'

/** The driver says that he drove at that time: the drive goes into his log. */
export async function assignDrive(drive: UnassignedDrive): Promise<Assigned> {
  const { DRIVEDAY: day, assetid, isInLog, reviewed } = drive
  // `changeDay` refuses a certified day only if the log would change. Otherwise the driver's answer would be stored without the drive.
  if (await checkElogLock(day)) return 'locked'

  const isOtherTruck = assetid !== 0 && !isInLog
  const note = `Reviewed Unidentified Driving Record for ${timesOf(drive)}`
  const statements = [eldEdit(note, { logDate: day }), ...decision(drive, ACCEPTED)]
  // A drive that the driver had rejected doesn't go into the log yet. As after "Restore", it counts as unidentified again.
  const staysOut = isOtherTruck || reviewed === REJECTED
  const outcome = await addDriving(drive, (rows) => (staysOut ? undefined : placeOf(drive, rows)), statements)
  if (!reviewed) await reportFound(drive)
  if (outcome !== 'unchanged') return outcome
  if (!(await db.transact(statements)).ok) return 'failed'
  return isOtherTruck ? 'other truck' : outcome
}

export const timesOf = ({ startTime, endTime }: UnassignedDrive) =>
  `${formatDate(startTime, 'MM/DD/YYYY HH:mm')} to ${formatDate(endTime, 'HH:mm')}`

/** Undefined if the log has driving in it already: the rest is listed as a drive of its own. */
function placeOf(drive: UnassignedDrive, rows: DayRow[]): DayRow | undefined {
  const place = placeOfStretch(rows, drive)
  return place && place.endtime >= drive.endTime ? { ...place, endtime: drive.endTime } : undefined
}

async function reportFound(drive: UnassignedDrive): Promise<void> {
  const freq = malfunctions.eldEventReportFrequency
  const found = `Unidentified driving record found for ${timesOf(drive)}`
  await saveEldEvent(found, { eventCode: '5', freq })
}
