// Joins what two copies of a log row say beside its duty and time: note, exemptions, place, truck. If the driver writes a note on the
// phone, and the office corrects the odometer, the row gets both.
import { type Copies, isAlike, joinFields, type Side } from '../../core/changes.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { type Authority, getAuthority, setAuthority } from '../rows/authority.ts'
import type { DayRow } from '../rows/dayRows.ts'
import { driversText, regulationNotes } from '../rows/notes.ts'

/** What belongs together is joined as one: an odometer is of no use without its truck. */
type Said = Omit<Authority, 'direction'> & {
  text: string
  notes: string
  place: Pick<DayRow, 'lat' | 'lon' | 'city' | 'state' | 'citydist'> & { direction: string }
  truck: Pick<DayRow, 'assetid' | 'odometer' | 'driveodomedit'>
  defects: DayRow['defects']
  repair: Pick<DayRow, 'resolvedby' | 'resolution' | 'parts'>
}

function saidIn(row: DayRow): Said {
  const { lat, lon, city, state, citydist, assetid, odometer, driveodomedit } = row
  const { resolvedby, resolution, parts, defects } = row
  const { direction, ...exemptions } = getAuthority(row.authority)
  return {
    ...exemptions,
    text: cleanReason(driversText(row.reason)).trim(),
    notes: regulationNotes(row.reason).join(' '),
    place: { lat, lon, city, state, citydist, direction },
    truck: { assetid, odometer, driveodomedit },
    defects,
    repair: { resolvedby, resolution, parts },
  }
}

function rowSaying<Row extends DayRow>(row: Row, said: Said): Row {
  const { text, notes, place, truck, defects, repair, ...exemptions } = said
  const { direction, ...spot } = place
  return {
    ...row,
    ...{ ...spot, ...truck, ...repair, defects },
    reason: `${notes} ${text}`.trim(),
    authority: setAuthority(row.authority, { ...exemptions, direction }),
  }
}

/** The row with what both sides have said of it. Where both have changed the same, the `stronger` side counts. */
export function joinSaid<Row extends DayRow>(row: Row, copies: Copies<DayRow>, stronger: Side): Row {
  const { agreed, mine, theirs } = copies
  const said = joinFields(
    { agreed: agreed && saidIn(agreed), mine: saidIn(mine), theirs: saidIn(theirs) },
    stronger,
  )
  return isAlike(said, saidIn(row)) ? row : rowSaying(row, said)
}

export const isSaidAlike = (row: DayRow, other: DayRow) => isAlike(saidIn(row), saidIn(other))
