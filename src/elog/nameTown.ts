import { getDistanceFromCity, type LocationRecord } from '../places/locationText.ts'
import type { NewElogRow } from '../records/elogRow.ts'
import { setAuthority } from './authority.ts'
import { changeDay, NO_CHANGE } from './changeDay.ts'
import { isDutyRow } from './dayRows.ts'

/** Looks up where a stored duty began. It is stored without waiting for that, which may take the server's answer. */
export async function nameTown(
  duty: NewElogRow,
  lookUp: (lat: number, lon: number) => Promise<LocationRecord | undefined> = getDistanceFromCity,
): Promise<void> {
  const town = await lookUp(Number(duty.lat), Number(duty.lon))
  if (!town?.city) return
  const { city, state, direction } = town
  await changeDay(duty.logdate, (rows) => {
    const begun = rows.filter(
      (row) =>
        isDutyRow(row) && row.starttime === duty.starttime && row.lat === duty.lat && row.lon === duty.lon,
    )
    const named = { city, state, citydist: direction }
    const updates = begun.map((row) => ({
      ...row,
      ...named,
      authority: setAuthority(row.authority, { direction }),
    }))
    return { ...NO_CHANGE, updates }
  })
}
