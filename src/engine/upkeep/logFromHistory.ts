import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { AUDIT_NOTE, eldEdit } from '../../elog/events/eldEvents.ts'
import { withTown } from '../../elog/nameTown.ts'
import { setAuthority } from '../../elog/rows/authority.ts'
import { nearestPoint } from '../../hos/track.ts'
import { nameLocation } from '../../places/locationText.ts'
import type { Statement } from '../../platform/storage/database.ts'
import type { ElogRow } from '../../records/log/elogRow.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { type Correction, corrections, type Meters, metersOf, type Place } from './corrections.ts'
import { readingsBetween } from './readings.ts'
import { STORED_BY_DEVICE } from './trackGaps.ts'

/** Writes the engine's odometer and hours into the rows of a log day, or of several, and its positions unless the day is certified. */
export async function updateOdometerFromHistory(day = todayMidnight(), lastDay = day): Promise<void> {
  if (configNumber('ENABLE_UPDATE_ODOMETER_FROM_HISTORY') === 0) return
  // What the truck told last before that day is its odometer at midnight.
  const before = dayDelta(day, -1)
  // Another driver may have had this truck, and this phone, earlier that day. His records are left out.
  const readings = (await readingsBetween(before + 1, dayDelta(lastDay, 1), getPeopleID())) ?? []
  let found: Correction[] = []
  const plan = (rows: ElogRow[]) => {
    const all = corrections(rows, readings, { isAOBRD: isDateAOBRD(day) })
    found = all.filter(({ row }) => row.logdate >= day)
    return {
      ...NO_CHANGE,
      updates: found.flatMap(({ row, meters }) => (meters ? [withMeters(row, meters)] : [])),
    }
  }
  const outcome = await changeDay(before, plan, { lastDay, once: true, evenCertified: true })
  if (outcome === 'failed') return
  await db.transact(found.flatMap(notesOfMeters))

  if (configNumber('UPDATE_LOCATION_FROM_PERIODIC') !== 1) return
  // On a certified day, `changeDay` would refuse each position only after its town was looked up at the carrier's server.
  for (const { row, place } of found)
    if (place && !hasSeen(row) && !(await checkElogLock(row.logdate))) await relocate(row, place)
}

/** The phone itself has told where he was then. The truck may have stood elsewhere with its engine running, or his co-driver may have had it. */
function hasSeen({ starttime }: ElogRow): boolean {
  const { ts, src } = nearestPoint(gpsList.points, starttime) ?? { ts: 0 }
  return Math.abs(ts - starttime) < 2 * MINUTE && src !== STORED_BY_DEVICE
}

const withMeters = (row: ElogRow, { odometer, engineHours }: Meters): ElogRow => ({
  ...row,
  odometer,
  authority: setAuthority(row.authority, { engineHours: engineHours || undefined }),
})

function notesOfMeters({ row, meters, isBeforeEngineStart }: Correction): Statement[] {
  if (!meters) return []
  const textOf = ({ odometer, engineHours }: Meters) => `${odometer}/${engineHours}`
  const change = `Odometer update from History ${textOf(metersOf(row))} to ${textOf(meters)}`
  return [note(row, change, isBeforeEngineStart ? ', prior to engine start' : '')]
}

async function relocate(row: ElogRow, { lat, lon }: Place): Promise<void> {
  const place = await nameLocation(lat, lon)
  if (!place.city) return
  // The driver may have corrected the row while the place was looked up.
  const isSame = (other: ElogRow) =>
    (['rowid', 'starttime', 'lat', 'lon'] as const).every((name) => other[name] === row[name])
  const moved = (old: ElogRow) => withTown({ ...old, lat: String(lat), lon: String(lon) }, place)
  const plan = (rows: ElogRow[]) => ({ ...NO_CHANGE, updates: rows.filter(isSame).map(moved) })
  const change = `Location update from History ${row.lat}/${lat},${row.lon}/${lon} ${place.direction}`
  await changeDay(row.logdate, plan, { once: true, alongside: [note(row, change)] })
}

const note = ({ starttime, logdate }: ElogRow, change: string, ending = '') =>
  eldEdit(`${change} for ${formatDate(starttime, 'YYYY-MM-DD HH:mm')}${ending}`, {
    type: AUDIT_NOTE,
    logDate: logdate,
  })
