// Finds the minutes in which a truck moved, and the driver's log doesn't say so.

import { MINUTE } from '../../core/text/units.ts'
import { roundLastMin } from '../../core/time/clock.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { type DayRow, isDutyRow, isMoveRow, overlap, type Span } from '../../elog/rows/dayRows.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import type { UnassignedDrive } from '../../records/log/unassignedDriving.ts'
import { engineReading, type PeriodicRow } from '../../records/rows/engine/periodic.ts'

export type MovingRecord = Pick<PeriodicRow, 'transtime' | 'assetid' | 'iosixstr' | 'vin'>

export type DriversDay = {
  day: number
  /** In the order of their start. */
  rows: DayRow[]
  /** The truck of the day's manifest, or 0. */
  tractor: number
  /** The driver may use the agriculture exemption, under which driving needs no record. */
  isFarmer: boolean
  /** A stretch counts if it has more minutes than this. */
  minimum: number
}

/** `records` are those of one truck and one log day in which the truck moved, the oldest first. */
export function unidentifiedStretches(records: MovingRecord[], driversDay: DriversDay): UnassignedDrive[] {
  const drives = driversDay.rows.filter(({ status }) => status === DRIVING)
  const moved = new Set(records.map(({ transtime }) => roundLastMin(transtime)))
  return trips(records).flatMap(({ end, ...trip }) => {
    const { assetid, vin } = end
    const named = [driversDay.tractor, ...driversDay.rows.map((row) => row.assetid)]
    const isInLog = assetid > 0 && named.includes(assetid)
    const truck = { DRIVEDAY: driversDay.day, assetid, isInLog, vin: vin ?? '' }
    // The device may have found its first position only on the way, or none: then the one before the stretch is the nearest.
    const located = records.filter(isLocated)
    return unexplained(trip, assetid, driversDay, moved)
      .filter(({ starttime, endtime }) => {
        // Amid a drive of his, the app has ended, or slept. That part of the drive counts, however short.
        const isPart = drives.some((row) => row.endtime === starttime || row.starttime === endtime)
        return endtime - starttime > (isPart ? MINUTE : driversDay.minimum * MINUTE)
      })
      .map(({ starttime, endtime }) => {
        const isWithin = ({ transtime }: MovingRecord) => transtime >= starttime && transtime < endtime
        const within = located.find(isWithin)
        const before = located.findLast(({ transtime }) => transtime < starttime)
        return {
          startTime: starttime,
          endTime: endtime,
          way: records.filter(isWithin).reduce((sum, record) => sum + engineReading(record).kmh, 0),
          ...truck,
          ...positionOf(within ?? before ?? end),
        }
      })
  })
}

function positionOf({ iosixstr }: MovingRecord) {
  const [lat = '', lon = ''] = iosixstr.split(',').slice(4)
  return { lat, lon }
}

const isLocated = (record: MovingRecord) => Number(positionOf(record).lat) !== 0

/** `end` is the first record of the next trip, or the day's last record. */
type Trip = Span & { end: MovingRecord }

const LONGEST_STEP = 5 * MINUTE

function trips(records: MovingRecord[]): Trip[] {
  const found: Trip[] = []
  for (const record of records) {
    const minute = roundLastMin(record.transtime)
    const trip = found.at(-1)
    if (trip) trip.end = record
    if (trip && minute < trip.endtime + LONGEST_STEP) trip.endtime = minute + MINUTE
    else found.push({ starttime: minute, endtime: minute + MINUTE, end: record })
  }
  // A lone record at the beginning of the day is no trip.
  return found[0]?.endtime === found[0]?.starttime + MINUTE ? found.slice(1) : found
}

function unexplained(trip: Span, truck: number, driversDay: DriversDay, moved: Set<number>): Span[] {
  const rows = driversDay.rows.filter((row) => overlap(row, trip))
  const runs: Span[] = []
  let open: Span | undefined
  for (let minute = trip.starttime; minute < trip.endtime; minute += MINUTE) {
    const running = rows.filter(
      (row) => roundLastMin(row.starttime) <= minute && minute < roundLastMin(row.endtime),
    )
    // A short stop counts only between two unexplained minutes of driving.
    const judged = judge(running, truck, driversDay)
    const verdict = judged === 'unexplained' && !moved.has(minute) ? 'stands' : judged
    if (verdict === 'explained') open = undefined
    else if (open && verdict !== 'stands') open.endtime = minute + MINUTE
    else if (verdict === 'unexplained') {
      open = { starttime: minute, endtime: minute + MINUTE }
      runs.push(open)
    }
  }
  return runs
}

/** Whether the rows that run in a minute explain that the truck moved in it. */
function judge(running: DayRow[], truck: number, { tractor, isFarmer }: DriversDay) {
  const duty = running.findLast(isDutyRow)
  if (isFarmer && duty && isFarming(duty)) return 'explained'
  const driving = running.findLast(isMoveRow) ?? (duty?.status === DRIVING ? duty : undefined)
  if (!driving) return 'unexplained'

  // The driver drove, and his log names no truck or this one. If it names only another truck, somebody else drove this one. The day's truck counts
  // beside the row's: he may have named it only after the drive.
  const named = [tractor, driving.assetid].filter(Boolean)
  return !truck || named.length === 0 || named.includes(truck) ? 'explained' : 'unexplained'
}

const isFarming = ({ reason, authority }: DayRow) =>
  reason?.includes('Agriculture Exemption') || getAuthority(authority).manAgExempt !== ''
