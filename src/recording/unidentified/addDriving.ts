import { leftWith } from '../../config/lookups/odometerReadings.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { nameTown } from '../../elog/nameTown.ts'
import { spliceDuty } from '../../elog/plans/spliceDuty.ts'
import { type DayRow, dutyAt, isAt, isInSameTruck, planTo } from '../../elog/rows/dayRows.ts'
import { dutyRow, placeAt, truckAt } from '../../elog/rows/dutyRow.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'
import { type UnassignedDrive, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { learnOdometer } from '../day/loggedOdometers.ts'

/** How long the truck has driven since then. */
const drivenSince = (time: number, drives: UnassignedDrive[]) =>
  drives.reduce((sum, { startTime, endTime }) => sum + (startTime < time ? 0 : endTime - startTime), 0)

/**
 * Adds an unidentified drive to its log day. `choose` gets the day's present rows, and answers with the part of a duty that the drive takes.
 * The statements of `alongside` are stored in the same transaction.
 */
export async function addDriving(
  drive: UnassignedDrive,
  choose: (rows: ElogRow[]) => DayRow | undefined,
  alongside: Statement[] = [],
): Promise<DayChange> {
  const { DRIVEDAY, assetid, startTime, lat, lon } = drive
  const placed: DayRow[] = []
  const plan = (rows: ElogRow[]) => {
    const place = choose(rows)
    if (!place) return NO_CHANGE
    const { starttime, endtime, city, state } = place
    const driven = { starttime, endtime, city, state, lat: Number(lat), lon: Number(lon) }
    const driving = dutyRow({ ...driven, status: DRIVING, assetid: assetid || truckAt(rows, starttime) })
    placed.push(driving)
    // Until the next duty, the truck has come from where it stood, in this drive and in those that nobody has claimed yet: by their minutes, as the
    // phone may have been elsewhere.
    const whole = dutyAt(rows, starttime) ?? place
    const next = dutyAt(rows, whole.endtime) ?? {
      ...driving,
      odometer: leftWith(Number(driving.assetid), DRIVEDAY),
    }
    const [from = 0, to = from] = [whole, next]
      .filter((row) => row.odometer && isInSameTruck(row, driving))
      .map(({ odometer }) => Number(odometer))
    const isOther = (one: UnassignedDrive) =>
      one.assetid === assetid && one.startTime !== startTime && isAt(one.startTime)(whole)
    const drives = [drive, ...unassignedDriving.drives.filter(isOther)]
    const odometerAt = (time: number) =>
      Math.round(to - ((to - from) * drivenSince(time, drives)) / drivenSince(0, drives))
    const result = spliceDuty(rows, driving).map((row) => {
      if (row.starttime === starttime && row.status === DRIVING)
        return { ...row, odometer: odometerAt(starttime) }
      if (row.starttime !== endtime || row.lat !== driving.lat) return row
      // What is left of the duty in whose midst the drive was put: it was copied with the truck and the place in which the drive began.
      const rest = { ...row, assetid: driving.assetid, odometer: odometerAt(endtime), ...placeAt(endtime) }
      placed.push(rest)
      return rest
    })
    return planTo(rows, result)
  }
  const outcome = await changeDay(DRIVEDAY, plan, { once: true, alongside })
  // The same records also tell where the truck and its odometer stood before and after.
  await updateOdometerFromHistory(DRIVEDAY)
  if (outcome === 'changed' && DRIVEDAY < todayMidnight()) void learnOdometer(DRIVEDAY)
  for (const duty of placed) void nameTown(duty)
  return outcome
}
