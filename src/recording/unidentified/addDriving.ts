import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import { locateDuty, nameTown } from '../../elog/nameTown.ts'
import { spliceDuty } from '../../elog/plans/spliceDuty.ts'
import { type DayRow, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { dutyRow, placeAt, truckAt } from '../../elog/rows/dutyRow.ts'
import { updateOdometerFromHistory } from '../../engine/upkeep/logFromHistory.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { DRIVING, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'
import type { Proven } from './provenDriving.ts'

/**
 * Adds recorded driving to a log day. `choose` gets the day's present rows and answers where the driving goes. The statements of
 * `alongside` are stored in the same transaction.
 */
export async function addDriving(
  day: number,
  choose: (rows: ElogRow[]) => Proven[],
  alongside: Statement[] = [],
): Promise<DayChange> {
  let added: NewElogRow[] = []
  let behind: DayRow[] = []
  const plan = (rows: ElogRow[]) => {
    added = []
    behind = []
    let result: DayRow[] = rows
    for (const { stop, ...proven } of choose(rows)) {
      const driving = dutyRow({
        ...proven,
        status: DRIVING,
        assetid: proven.assetid || truckAt(rows, proven.starttime),
      })
      added.push(driving)
      result = spliceDuty(result, driving).map((row) => {
        if (!stop || !goesOnBehind(row, driving)) return row
        // A device may know no positions.
        const moved = { ...row, ...(Number(stop.lat) ? stop : placeAt(driving.endtime)) }
        behind.push(moved)
        return moved
      })
    }
    return planTo(rows, result)
  }
  const outcome = await changeDay(day, plan, { once: true, alongside })
  if (outcome === 'changed') {
    // The same records also tell where the truck's odometer stood before and after.
    await updateOdometerFromHistory(day)
    for (const driving of added) void locateDuty(driving)
    for (const duty of behind) void nameTown(duty)
  }
  return outcome
}

/**
 * The rest of the duty in whose midst the driving was added. Its row was copied with the place where the drive began, but it begins where
 * the truck stopped.
 */
const goesOnBehind = (row: DayRow, { endtime, lat, lon }: NewElogRow) =>
  isDutyRow(row) && row.starttime === endtime && row.lat === lat && row.lon === lon
