// Compares the rows of a log day with the engine's stored records, and finds those whose odometer, engine hours or place are wrong.
import { isBelieved } from '../../config/lookups/odometerReadings.ts'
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
  /** The row is older than the engine's first record of the day, whose values it gets. */
  isBeforeEngineStart: boolean
  /** The day's first odometer must be corrected, too. That isn't so on a day with several trucks: it belongs to the last of them. */
  beginsDay: boolean
}

export const metersOf = ({ odometer, authority }: ElogRow): Meters => ({
  odometer: odometer ?? 0,
  engineHours: Number(getAuthority(authority).engineHours) || 0,
})

/** `rows` and `stored` must be in the order of time. */
export function corrections(rows: ElogRow[], stored: Reading[], { isAOBRD = false } = {}): Correction[] {
  const readings = stored.filter(isBorneOut)
  const drives = drivesOf(rows)
  return rows.filter(isAOBRD ? isUnedited : hasMeters).flatMap<Correction>((row, index) => {
    if (row.status === CERTIFIED) return []
    const taken = takingOf(row, rows)
    const isOfTruck = (reading: Reading) => isSameTruck(reading.assetid, taken.assetid)
    const next = readings.find((reading) => reading.at >= taken.starttime && isOfTruck(reading))
    // The driver drove another truck. The phone has counted the miles of that drive, and the row behind it tells them, too.
    const isElsewhere = drives.some((drive) => isDuring(drive, row) && stood(drive, rows, readings))
    if (isElsewhere && !isRead(row, next)) return []
    const isNear = !!next && next.at - row.starttime < NEAR
    const last = readings.findLast(({ at, assetid }) => at < row.starttime && assetid === row.assetid)
    // The truck stood higher before: the phone didn't hear its engine, and has counted too little, or from 0.
    if (!isNear && !isHourly(row) && last && last.km / KM_CONV > (row.odometer ?? 0) + 2)
      return [{ row, meters: otherMeters(row, last), isBeforeEngineStart: false, beginsDay: false }]
    if (!next) return []
    const isFirst = taken !== row || next === readings.find(isOfTruck)
    if (!isNear && (isHourly(row) || !isFirst || hasDrivenBetween(rows, row.starttime, next.at))) return []

    const meters = otherMeters(row, next)
    const place = isNear ? otherPlace(row, next) : undefined
    const isNews = meters?.odometer !== metersOf(row).odometer
    const beginsDay = !isNear && index === 0 && isNews && isTruck(taken.assetid) && hasOneTruck(rows)
    return meters || place ? [{ row, meters, place, isBeforeEngineStart: !isNear, beginsDay }] : []
  })
}

/** A device may misread its engine for a moment, and tell 1 km. */
export function isBorneOut({ km, assetid }: Reading, place: number, stored: Reading[]): boolean {
  const [before, after] = [stored[place - 1], stored[place + 1]].map((other) =>
    other && isSameTruck(other.assetid, assetid) ? other.km / KM_CONV : 0,
  )
  return !km || isBelieved(km / KM_CONV, before, after)
}

/** A drive may have several rows: the first minutes are the driver's word, until the phone hears the engine. */
function drivesOf(rows: ElogRow[]): ElogRow[] {
  const drives: ElogRow[] = []
  for (const row of rows.filter(({ status }) => status === DRIVING)) {
    const last = drives.at(-1)
    if (last?.endtime === row.starttime && last.assetid === row.assetid)
      drives.splice(-1, 1, { ...last, endtime: row.endtime })
    else drives.push(row)
  }
  return drives
}

const isDuring = ({ starttime, endtime }: ElogRow, row: ElogRow) =>
  starttime <= row.starttime && row.starttime <= endtime

const isRead = (row?: ElogRow, reading?: Reading) =>
  !!row && !!reading?.km && Math.abs(reading.km / KM_CONV - (row.odometer ?? 0)) < 2

/** Whether the truck stands after the drive, or stood when it was heard last, where it stood before. */
function stood({ starttime, endtime, assetid }: ElogRow, rows: ElogRow[], readings: Reading[]): boolean {
  const before = rows.findLast((row) => isDutyRow(row) && row.status !== DRIVING && row.starttime < starttime)
  const own = readings.filter((reading) => isSameTruck(reading.assetid, assetid))
  return isRead(before, own.find(({ at }) => at >= endtime) ?? own.at(-1))
}

const NEAR = 5 * MINUTE

/** Whether the log has a drive that the engine's records lack, as without a device. The odometer after it tells nothing of before. */
const hasDrivenBetween = (rows: ElogRow[], from: number, to: number) =>
  rows.some(({ status, starttime }) => status === DRIVING && starttime >= from && to - starttime >= NEAR)

/** The row with which the driver has a truck: this one, or else the next duty with one. What engines told before that isn't his. */
const takingOf = (row: ElogRow, rows: ElogRow[]) =>
  isTruck(row.assetid)
    ? row
    : (rows.find((other) => other.starttime > row.starttime && namesTruck(other)) ?? row)

const namesTruck = (row: ElogRow) => isDutyRow(row) && isTruck(row.assetid)

const hasOneTruck = (rows: ElogRow[]) =>
  new Set(rows.filter(namesTruck).map(({ assetid }) => assetid)).size <= 1

const hasMeters = (row: ElogRow) =>
  row.status <= CERTIFIED || isViolationRow(row) || isMoveRow(row) || (isHourly(row) && !row.odometer)

/** Whether it is the row that the log gets for each full hour of driving. Its odometer is missing if the engine's records came later. */
const isHourly = ({ status }: ElogRow) => status === INTERMEDIATE_LOG

const isUnedited = (row: ElogRow) =>
  (isDutyRow(row) || row.status === CERTIFIED) && row.eventstatus === RECORDED && !row.driveodomedit

/** The odometer and hours that the row should have; undefined if it has them. If the engine didn't tell one of the two, the row's stays. */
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
