import { UNIDENTIFIED_LOCATION } from '../../places/locationText.ts'
import { getContinent } from '../../places/outlines.ts'
import type { NewElogRow } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { setAuthority } from './authority.ts'
import { isDutyRow, isViolationRow } from './dayRows.ts'
import { withRegulationNotes } from './notes.ts'

/** Completes a new row: with the notes of its exemptions, and with the phone's last position if its own can't be true. */
export function completed(row: NewElogRow): NewElogRow {
  const reason = withRegulationNotes(row.reason, row.authority)
  const place = isOnContinent(row) ? row : lastPlace()
  const { lat, lon } = place
  if (!tellsPlace(row)) return { ...row, lat, lon, reason, citydist: '' }
  // A row without a location text gets one as soon as the place is looked up.
  const citydist = Number(lat) === 0 && Number(lon) === 0 ? UNIDENTIFIED_LOCATION : place.citydist
  const authority = setAuthority(row.authority, { direction: citydist ?? '' })
  return { ...row, lat, lon, reason, citydist, authority }
}

const tellsPlace = (row: NewElogRow) => isDutyRow(row) || isViolationRow(row)

type Place = Pick<NewElogRow, 'lat' | 'lon' | 'citydist'>

const isOnContinent = ({ lat, lon }: Place) =>
  lat !== null && lon !== null && getContinent(Number(lat), Number(lon)) !== 'None'

function lastPlace(): Place {
  const place = { lat: String(lastPosition.lat), lon: String(lastPosition.lon), citydist: null }
  return isOnContinent(place) ? place : { ...place, lat: '0', lon: '0' }
}
