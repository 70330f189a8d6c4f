import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import { locateDuty, nameTown } from '../../elog/nameTown.ts'
import { spliceDuty } from '../../elog/plans/spliceDuty.ts'
import { type DayRow, isDutyRow, planTo } from '../../elog/rows/dayRows.ts'
import { dutyRow, truckOf } from '../../elog/rows/dutyRow.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { DRIVING, type ElogRow, type NewElogRow } from '../../records/log/elogRow.ts'
import type { Proven } from './provenDriving.ts'

/**
 * Records driving where `choose` says, which sees the day as it is at that very moment. `alongside` is stored with it, or
 * not at all.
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
    let told: DayRow[] = rows
    for (const { stop, ...proven } of choose(rows)) {
      const driving = dutyRow({ ...proven, status: DRIVING, assetid: truckOf(day) })
      added.push(driving)
      told = spliceDuty(told, driving).map((row) => {
        if (!stop || !goesOnBehind(row, driving)) return row
        const moved = { ...row, ...stop }
        behind.push(moved)
        return moved
      })
    }
    return planTo(rows, told)
  }
  const outcome = await changeDay(day, plan, { once: true, alongside })
  if (outcome === 'changed') {
    for (const driving of added) void locateDuty(driving)
    for (const duty of behind) void nameTown(duty)
  }
  return outcome
}

/** The duty that the drive was put into. It has the drive's place, but the truck has gone on to another. */
const goesOnBehind = (row: DayRow, { endtime, lat, lon }: NewElogRow) =>
  isDutyRow(row) && row.starttime === endtime && row.lat === lat && row.lon === lon
