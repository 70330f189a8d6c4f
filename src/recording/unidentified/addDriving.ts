import { leftWith } from '../../config/lookups/odometerReadings.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { changeDay, type DayChange, NO_CHANGE } from '../../elog/changeDay.ts'
import { nameTown } from '../../elog/nameTown.ts'
import { spliceDuty } from '../../elog/plans/spliceDuty.ts'
import { type DayRow, dutyAt, isInSameTruck, planTo } from '../../elog/rows/dayRows.ts'
import { dutyRow, placeAt, truckAt } from '../../elog/rows/dutyRow.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import { pointsBetween } from '../../hos/track.ts'
import { milesApart } from '../../location/stops/geofences.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { DRIVING, type ElogRow } from '../../records/log/elogRow.ts'
import { type UnassignedDrive, unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { learnOdometer } from '../day/loggedOdometers.ts'

/** How far the truck has come in these drives, by his track. */
const milesOf = (drives: UnassignedDrive[]) =>
  drives
    .map(({ startTime, endTime }) => pointsBetween(gpsList.points, startTime, endTime))
    .flatMap((way) => way.slice(1).map((point, place) => milesApart(way[place], point)))
    .reduce((sum, miles) => sum + miles, 0)

/**
 * Adds an unidentified drive to its log day. `choose` gets the day's present rows, and answers with the part of a duty that the drive takes.
 * The statements of `alongside` are stored in the same transaction.
 */
export async function addDriving(
  { DRIVEDAY, assetid, lat, lon }: UnassignedDrive,
  choose: (rows: ElogRow[]) => DayRow | undefined,
  alongside: Statement[] = [],
): Promise<DayChange> {
  const placed: DayRow[] = []
  const plan = (rows: ElogRow[]) => {
    const place = choose(rows)
    if (!place) return NO_CHANGE
    const { starttime, endtime, city, state } = place
    const driven = { starttime, endtime, city, state, lat: Number(lat), lon: Number(lon) }
    const driving = dutyRow({ ...driven, status: DRIVING, assetid: assetid || truckAt(rows, starttime) })
    placed.push(driving)
    const result = spliceDuty(rows, driving).map((row) => {
      if (row.starttime !== endtime || row.lat !== driving.lat) return row
      // What is left of the duty in whose midst the drive was put: it was copied with the truck and the place in which the drive began. Until the next duty,
      // the truck has stood behind this drive, unless others that nobody has claimed yet lie between.
      const { assetid } = driving
      const next = dutyAt(rows, row.endtime) ?? { assetid, odometer: leftWith(Number(assetid), DRIVEDAY) }
      const known = [next, row].find((one) => one.odometer && isInSameTruck(one, driving))?.odometer ?? 0
      const others = unassignedDriving.drives.filter(
        (one) => one.assetid === assetid && one.startTime >= endtime && one.endTime <= row.endtime,
      )
      const odometer = known && Math.round(known - milesOf(others))
      const rest = { ...row, assetid, odometer, ...placeAt(endtime) }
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
