import { type LocationRecord, nameLocation } from '../places/locationText.ts'
import type { NewElogRow } from '../records/log/elogRow.ts'
import { changeDay } from './changeDay.ts'
import { setAuthority } from './rows/authority.ts'
import { type DayRow, isDutyRow, planTo } from './rows/dayRows.ts'
import { isElsewhere } from './rows/dutyRow.ts'

// The names of a duty's place. The duty is stored before its place is looked up: that may need the server's answer.

type Naming = typeof withTown

/** Gives a stored duty the town where it began, and its location text. */
export const nameTown = (duty: DayRow) => lookUp(duty, withTown)

/** Gives a stored duty its location text. Its town stays, unless the truck has moved on since the duty began. */
export const locateDuty = (duty: DayRow) => lookUp(duty, isElsewhere(duty) ? withTown : withText)

async function lookUp(duty: DayRow, name: Naming): Promise<void> {
  const place = await nameLocation(Number(duty.lat), Number(duty.lon))
  if (!place.city) return
  const named = (row: DayRow) => {
    if (!isDutyRow(row) || row.lat !== duty.lat || row.lon !== duty.lon) return row
    if (row.starttime === duty.starttime) return name(row, place)
    // On duty 9-10, put into a rest 7-12, leaves off duty 10-12. That row has the same place, and no text yet.
    return row.citydist ? row : withTown(row, place)
  }
  await changeDay(duty.logdate, (rows) => planTo(rows, rows.map(named)))
}

export const withText = <Row extends NewElogRow>(row: Row, { direction }: LocationRecord): Row => ({
  ...row,
  citydist: direction,
  authority: setAuthority(row.authority, { direction }),
})

export const withTown = <Row extends NewElogRow>(row: Row, place: LocationRecord): Row => ({
  ...withText(row, place),
  city: place.city,
  state: place.state,
})
