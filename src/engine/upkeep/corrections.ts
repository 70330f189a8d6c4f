// What the engine's records say otherwise than the rows of a log day.
import { countsOn } from '../../config/lookups/odometerReadings.ts'
import { KM_CONV, MINUTE } from '../../core/text/units.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { isDutyRow, isMoveRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import { CERTIFIED, DRIVING, type ElogRow, INTERMEDIATE_LOG, RECORDED } from '../../records/log/elogRow.ts'
import { isOnEarth } from '../fields.ts'
import { isSameTruck, isTruck, type Reading } from './readings.ts'

export type Meters = { odometer: number; engineHours: number }
export type Place = { lat: number; lon: number }

export type Correction = {
  row: ElogRow
  meters?: Meters
  place?: Place
  /** The engine's first record of the day came only later. */
  isBeforeEngineStart: boolean
  /** The day's start odometer changes with it. After a change of trucks that is the last one's. */
  beginsDay: boolean
}

export const metersOf = ({ odometer, authority }: ElogRow): Meters => ({
  odometer: odometer ?? 0,
  engineHours: Number(getAuthority(authority).engineHours) || 0,
})

/** Both lists are in the order of time. */
export function corrections(rows: ElogRow[], stored: Reading[], { isAOBRD = false } = {}): Correction[] {
  const readings = stored.filter(isBorneOut)
  return rows.filter(isAOBRD ? isUnedited : hasMeters).flatMap((row, index) => {
    if (row.status === CERTIFIED) return []
    const taken = takingOf(row, rows)
    const isOfTruck = (reading: Reading) => isSameTruck(reading.assetid, taken.assetid)
    const next = readings.find((reading) => reading.at >= taken.starttime && isOfTruck(reading))
    if (!next) return []
    const isNear = next.at - row.starttime < NEAR
    const isFirst = taken !== row || next === readings.find(isOfTruck)
    if (!isNear && (isHourly(row) || !isFirst || hasDrivenBetween(rows, row.starttime, next.at))) return []

    const meters = otherMeters(row, next)
    const place = isNear ? otherPlace(row, next) : undefined
    const isNews = meters?.odometer !== metersOf(row).odometer
    const beginsDay = !isNear && index === 0 && isNews && isTruck(taken.assetid) && hasOneTruck(rows)
    return meters || place ? [{ row, meters, place, isBeforeEngineStart: !isNear, beginsDay }] : []
  })
}

/** A device may misread its engine for a moment, 1 km say: the readings beside that one contradict it. */
function isBorneOut({ km, assetid }: Reading, place: number, stored: Reading[]): boolean {
  const others = [stored[place - 1], stored[place + 1]].filter(
    (other) => other?.km && isSameTruck(other.assetid, assetid),
  )
  const isOfSameCount = (other: Reading) =>
    countsOn(Math.min(other.km, km) / KM_CONV, Math.max(other.km, km) / KM_CONV)
  return !km || others.length === 0 || others.some(isOfSameCount)
}

const NEAR = 5 * MINUTE

/** Without a device, or with another phone: the engine counts more miles by then. */
const hasDrivenBetween = (rows: ElogRow[], from: number, to: number) =>
  rows.some(({ status, starttime }) => status === DRIVING && starttime >= from && to - starttime >= NEAR)

/** Who has no truck yet waits for the duty with which he has one: what engines tell before is nothing of his. */
const takingOf = (row: ElogRow, rows: ElogRow[]) =>
  isTruck(row.assetid)
    ? row
    : (rows.find((other) => other.starttime > row.starttime && namesTruck(other)) ?? row)

const namesTruck = (row: ElogRow) => isDutyRow(row) && isTruck(row.assetid)

const hasOneTruck = (rows: ElogRow[]) =>
  new Set(rows.filter(namesTruck).map(({ assetid }) => assetid)).size <= 1

const hasMeters = (row: ElogRow) =>
  row.status <= CERTIFIED || isViolationRow(row) || isMoveRow(row) || (isHourly(row) && !row.odometer)

/** One at a whole hour of driving lacks its odometer when the engine's records came only after it. */
const isHourly = ({ status }: ElogRow) => status === INTERMEDIATE_LOG

const isUnedited = (row: ElogRow) =>
  (isDutyRow(row) || row.status === CERTIFIED) && row.eventstatus === RECORDED && !row.driveodomedit

/** An engine that doesn't tell one of the two leaves the row's. */
function otherMeters(row: ElogRow, reading: Reading): Meters | undefined {
  const old = metersOf(row)
  const odometer = Math.round(reading.km / KM_CONV) || old.odometer
  const engineHours = reading.engineHours || old.engineHours
  return odometer !== old.odometer || engineHours !== old.engineHours ? { odometer, engineHours } : undefined
}

function otherPlace(row: ElogRow, { lat, lon }: Reading): Place | undefined {
  const isMoved = (old: string | null, now: number) =>
    Number(old) !== 0 && Math.abs(Number(old) - now) > 0.00001
  const isKnown = lat !== 0 && lon !== 0 && isOnEarth(lat, lon)
  return isKnown && (isMoved(row.lat, lat) || isMoved(row.lon, lon)) ? { lat, lon } : undefined
}
