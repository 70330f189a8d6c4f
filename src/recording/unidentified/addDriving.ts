import { changeDay, type DayChange } from '../../elog/changeDay.ts'
import { locateDuty } from '../../elog/nameTown.ts'
import { spliceDuty } from '../../elog/plans/spliceDuty.ts'
import { type DayRow, planTo } from '../../elog/rows/dayRows.ts'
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
  const plan = (rows: ElogRow[]) => {
    added = choose(rows).map((proven) => dutyRow({ ...proven, status: DRIVING, assetid: truckOf(day) }))
    return planTo(
      rows,
      added.reduce<DayRow[]>((told, driving) => spliceDuty(told, driving), rows),
    )
  }
  const outcome = await changeDay(day, plan, { once: true, alongside })
  if (outcome === 'changed') for (const driving of added) void locateDuty(driving)
  return outcome
}
