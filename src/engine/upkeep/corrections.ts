// Compares the rows of a log day with the engine's stored records, and finds those whose odometer, engine hours or place are wrong.
//
// A row is held against the nearest record, if the log has no drive between the two: not even two minutes of one, nor a private one. An
// example: the engine's records are of 6:20 (256,400) and 7:00-7:40 (up to 256,431), and the driver drove at 7:00-7:40. On Duty at 6:00 has
// 256,400, On Duty at 8:30 has 256,431. Without the records of 7:00-7:40, nobody knows the odometer of 8:30, and the row keeps its own.
import { isBelieved } from '../../config/lookups/odometerReadings.ts'
import { distanceInMiles } from '../../core/geometry.ts'
import { HOUR, KM_CONV, MINUTE } from '../../core/text/units.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { isDutyRow, isMoveRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import {
  CERTIFIED,
  DRIVING,
  type ElogRow,
  INTERMEDIATE_LOG,
  PERSONAL_CONVEYANCE,
  RECORDED,
  SLEEPER,
} from '../../records/log/elogRow.ts'
import { isOnEarth } from '../fields.ts'
import { isSameTruck, isTruck, type Reading } from './readings.ts'

export type Meters = { odometer: number; engineHours: number }
export type Place = { lat: number; lon: number }

export type Correction = {
  row: ElogRow
  meters?: Meters
  place?: Place
  /** The row is older than the engine's record whose values it gets. */
  isBeforeEngineStart: boolean
}

export const metersOf = ({ odometer, authority }: ElogRow): Meters => ({
  odometer: odometer ?? 0,
  engineHours: Number(getAuthority(authority).engineHours) || 0,
})

/** `rows` and `stored` must be in the order of time. */
export function corrections(rows: ElogRow[], stored: Reading[], { isAOBRD = false } = {}): Correction[] {
  const open = rows.filter(isAOBRD ? isUnedited : hasMeters)
  return open.flatMap((row) => {
    const { assetid, starttime } = takingOf(row, rows)
    const reading = readingAt(starttime, assetid, stored, rows)
    if (!reading) return []
    const later = reading.at - row.starttime
    // Who rests has left the truck, unless he has just driven it. A minute before it halts or after it sets off, it is a mile away.
    const isInTruck = row.status > SLEEPER || dutyBefore(row, rows)?.status === DRIVING
    const there = isInTruck ? otherPlace(row, reading) : undefined
    const place = Math.abs(later) < MINUTE ? there : undefined
    // The truck has been driven in between: by the co-driver, or unheard.
    const isTrue =
      (there && Math.abs(later) >= NEAR) ||
      mayHaveTold(Number(row.odometer), row.starttime, row.assetid, stored)
    const meters = otherMeters(row, isTrue ? { ...reading, km: 0 } : reading)
    return [{ row, meters, place, isBeforeEngineStart: later >= NEAR }]
  })
}

const NEAR = 5 * MINUTE
/** In the log, a drive goes on for six minutes behind the halt. The carrier has the records of the moving truck only, one a minute. */
const DRIVES_ON = 7 * MINUTE
/** The log has whole minutes, and the first record of a drive comes within one. */
const SETS_OFF = 2 * MINUTE

/** The record that tells where the truck stood at `time`: no drive lies between the two. `stored`: those of all trucks, in the order of time. */
export function readingAt(time: number, truck: ElogRow['assetid'], stored: Reading[], rows: ElogRow[]) {
  const drives = rows.filter(({ status }) => [DRIVING, PERSONAL_CONVEYANCE].includes(status))
  const isClose = ({ at }: Reading) => {
    const [from, to] = [at, time].sort((one, other) => one - other)
    const longest = at < time ? DRIVES_ON : SETS_OFF
    return drives.every(
      ({ starttime, endtime }) =>
        (from >= starttime || endtime > to) && Math.min(endtime, to) - Math.max(starttime, from) < longest,
    )
  }
  const distance = ({ at }: Reading) => Math.abs(at - time)
  const own = stored.filter(isBorneOut).filter(({ assetid }) => isSameTruck(assetid, truck))
  return own.filter(isClose).toSorted((one, other) => distance(one) - distance(other))[0]
}

const dutyBefore = ({ starttime }: ElogRow, rows: ElogRow[]) =>
  rows.findLast((other) => isDutyRow(other) && other.endtime <= starttime)

/** The carrier has a co-driver's records so much later. */
const SENT_WITHIN = 3 * MINUTE

/** No truck drives more miles in a minute. */
const MOST_IN_A_MINUTE = 1.5

/**
 * Whether `miles` fit between what the truck told before that `time` and after it, and it can have come so far meanwhile. In a team, the other one may
 * have driven it in between, or be driving it still.
 */
export function mayHaveTold(miles: number, time: number, truck: ElogRow['assetid'], stored: Reading[]) {
  const own = stored.filter(isBorneOut).filter(({ assetid }) => isSameTruck(assetid, truck))
  const [before, after] = [own.findLast(({ at }) => at <= time), own.find(({ at }) => at > time)]
  // The log has whole minutes: the truck may have driven until the end of this one.
  const until = time + MINUTE
  const onItsWay = before && time - before.at < SENT_WITHIN ? ((until - before.at) / HOUR) * before.kmh : 0
  const least = before?.km ?? (after?.isHeard ? 0 : after?.km) ?? 0
  const most = after?.km ?? (before?.km ?? 0) + onItsWay
  const reach = after ? Math.ceil(((after.at - time) / MINUTE) * MOST_IN_A_MINUTE) : Infinity
  const [lowest, highest] = [least, most].map((km) => Math.round(km / KM_CONV))
  return Math.max(lowest, highest - reach) <= miles && miles <= highest
}

/** A device may misread its engine for a moment, and tell 1 km. */
function isBorneOut({ km, assetid }: Reading, place: number, stored: Reading[]): boolean {
  const [before, after] = [stored[place - 1], stored[place + 1]].map((other) =>
    other && isSameTruck(other.assetid, assetid) ? other.km / KM_CONV : 0,
  )
  return isBelieved(km / KM_CONV, before, after)
}

/** The row with which the driver takes his truck: this one, or else the next that names one. What engines told before that isn't his. */
const takingOf = (row: ElogRow, rows: ElogRow[]) =>
  rows.slice(rows.indexOf(row)).find(({ assetid }) => isTruck(assetid)) ?? row

const hasMeters = (row: ElogRow) =>
  row.status < CERTIFIED || isViolationRow(row) || isMoveRow(row) || row.status === INTERMEDIATE_LOG

const isUnedited = (row: ElogRow) => isDutyRow(row) && row.eventstatus === RECORDED && !row.driveodomedit

/** The odometer and hours that the row should have; undefined if it has them. If the engine didn't tell one of the two, the row's stays. */
function otherMeters(row: ElogRow, reading: Reading): Meters | undefined {
  const old = metersOf(row)
  const odometer = Math.round(reading.km / KM_CONV) || old.odometer
  const engineHours = reading.engineHours || old.engineHours
  return odometer !== old.odometer || engineHours !== old.engineHours ? { odometer, engineHours } : undefined
}

/** A truck drives so far in the two minutes between its record and its driver's tap. Within that, the phone's own position is the better one. */
const MILES_ON_ITS_WAY = 2

function otherPlace(row: ElogRow, { lat, lon }: Reading): Place | undefined {
  const [oldLat, oldLon] = [Number(row.lat), Number(row.lon)]
  const isKnown = oldLat !== 0 && lat !== 0 && isOnEarth(lat, lon)
  return isKnown && distanceInMiles(oldLat, oldLon, lat, lon) > MILES_ON_ITS_WAY ? { lat, lon } : undefined
}
