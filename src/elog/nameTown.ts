import { getDistanceFromCity } from '../places/locationText.ts'
import type { ElogRow } from '../records/elogRow.ts'
import { setAuthority } from './authority.ts'
import { type ChangeOptions, changeDay, NO_CHANGE } from './changeDay.ts'
import { type DayRow, isDutyRow } from './dayRows.ts'

/** Looks up where a stored duty began. It is stored without waiting for that, which may take the server's answer. */
export async function nameTown(duty: DayRow, options?: Pick<ChangeOptions, 'table'>): Promise<void> {
  const { city, state, direction } = await getDistanceFromCity(Number(duty.lat), Number(duty.lon))
  if (!city) return
  const isBegun = (row: DayRow) =>
    isDutyRow(row) && row.starttime === duty.starttime && row.lat === duty.lat && row.lon === duty.lon
  const named = (row: ElogRow) => ({
    ...row,
    city,
    state,
    citydist: direction,
    authority: setAuthority(row.authority, { direction }),
  })
  const nameIt = (rows: ElogRow[]) => ({ ...NO_CHANGE, updates: rows.filter(isBegun).map(named) })
  await changeDay(duty.logdate, nameIt, options)
}
