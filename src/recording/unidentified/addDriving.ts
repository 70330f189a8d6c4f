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
import { learnLastOdometer } from '../day/loggedOdometers.ts'

/**
 * Adds an unidentified drive to its log day. `choose` gets the day's present rows, and answers with the part of a duty that the drive takes.
 * The statements of `alongside` are stored in the same transaction.
 */
export async function addDriving(
  drive: UnassignedDrive,
  choose: (rows: ElogRow[]) => DayRow | undefined,
  alongside: Statement[] = [],
): Promise<DayChange> {
  const { DRIVEDAY, assetid, lat, lon } = drive
  const placed: DayRow[] = []
  const plan = (rows: ElogRow[]) => {
    const place = choose(rows)
    if (!place) return NO_CHANGE
    const { starttime, endtime, city, state } = place
    const truck = Number(assetid || truckAt(rows, starttime))
    // Until the next duty, the truck has come from where it stood, in this drive and in those that nobody has claimed yet: by their speed, as the
    // phone may have been elsewhere.
    const whole = dutyAt(rows, starttime) ?? place
    const next = dutyAt(rows, whole.endtime) ?? { assetid: truck, odometer: leftWith(truck, DRIVEDAY) }
    const [from = 0, to = from] = [whole, next]
      .filter((row) => row.odometer && isInSameTruck(row, { assetid: truck }))
      .map(({ odometer }) => Number(odometer))
    const isWithin = (one: UnassignedDrive) => one.assetid === assetid && isAt(one.startTime)(whole)
    const drives = unassignedDriving.drives.filter(isWithin)
    const wayAfter = (time: number) =>
      drives.reduce((sum, { startTime, way }) => sum + (startTime < time ? 0 : way), 0)
    const odometerAt = (time: number) => Math.round(to - ((to - from) * wayAfter(time)) / (wayAfter(0) || 1))
    const driven = { starttime, endtime, city, state, lat: Number(lat), lon: Number(lon) }
    const driving = dutyRow({ ...driven, status: DRIVING, assetid: truck })
    placed.push(driving)
    const result = spliceDuty(rows, driving).map((row) => {
      if (row.starttime === starttime && row.status === DRIVING)
        return { ...row, odometer: odometerAt(starttime) }
      if (row.starttime !== endtime || row.lat !== driving.lat) return row
      // What is left of the duty in whose midst the drive was put: it was copied with the truck and the place in which the drive began.
      const rest = { ...row, assetid: truck, odometer: odometerAt(endtime), ...placeAt(endtime) }
      placed.push(rest)
      return rest
    })
    return planTo(rows, result)
  }
  const outcome = await changeDay(DRIVEDAY, plan, { once: true, alongside })
  // The same records also tell where the truck and its odometer stood before and after.
  await updateOdometerFromHistory(DRIVEDAY)
  if (outcome === 'changed' && DRIVEDAY < todayMidnight()) void learnLastOdometer(DRIVEDAY)
  for (const duty of placed) void nameTown(duty)
  return outcome
}
