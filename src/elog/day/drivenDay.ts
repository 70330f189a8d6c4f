// What a driver drove on a log day, and where that left him: whoever tells others of it asks here. All in miles.
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type NewElogRow, OFF_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isDutyRow } from '../rows/dayRows.ts'
import { dutyRow } from '../rows/dutyRow.ts'

type Row = Pick<NewElogRow, 'status' | 'odometer' | 'assetid'>

/** `odometer`: 0 where it is missing or was misread. `driven`: what he had driven by then, in this truck. */
type Miles = { odometer: number; driven: number }

export type TruckMiles = {
  assetid: number
  /** Its odometers of the day, by its present engine computer; 0 while unknown. */
  lowest: number
  highest: number
  /** Driven by himself. A colleague may have gone on with the truck while he slept. */
  miles: number
}

/** `end` is the day's, in the truck that he had then. */
type DrivenTruck<Told, End> = TruckMiles & { rows: (Told & Miles)[]; end?: End & Miles }

/** The odometers that the driver has entered himself, for his whole day. */
export type Entered = { start: number; end: number }

/**
 * What no row of a log day tells: what came of its last duty, and where that left him. It is the row that begins the next day,
 * or else the present moment. `rows` are those of both days.
 */
export function endOf(day: number, rows: NewElogRow[]): NewElogRow | undefined {
  const nextDay = dayDelta(day, 1)
  const duties = rows.filter(isDutyRow)
  const last = duties.findLast(({ logdate }) => logdate === day)
  if (day === todayMidnight()) return presentRow()
  const isYesterday = nextDay === todayMidnight()
  const next = duties.find(({ logdate }) => logdate === nextDay) ?? (isYesterday ? presentRow() : undefined)
  if (!next || !last || last.status === DRIVING) return next
  // His truck stays where it was, wherever the phone has spent the evening.
  const { lat, lon, city, state } = last
  return { ...next, lat, lon, city, state }
}

const presentRow = () =>
  dutyRow({
    status: duty.currentDuty,
    starttime: Date.now(),
    endtime: Date.now(),
    city: lastPosition.city,
    state: lastPosition.state,
    assetid: routeData.routeTractorID,
    lat: lastPosition.lat,
    lon: lastPosition.lon,
  })

/** By truck, in the order in which he took them. */
export function drivenDay<Told extends Row, End extends Row>(
  rows: Told[],
  end?: End,
  entered?: Entered,
): DrivenTruck<Told, End>[] {
  const trucks = entered ? new Map([[0, rows]]) : byTruck(rows)
  const last = rows.findLast(({ assetid }) => assetid)?.assetid ?? 0
  const isInLast = !last || !end?.assetid || end.assetid === last
  return [...trucks].map(([assetid, own]) => {
    const ending = entered || (assetid === last && isInLast) ? end : undefined
    const miles = entered ? milesEntered(own, entered) : milesRead(ending ? [...own, ending] : own)
    const all = miles.map(({ odometer }) => odometer).filter(Boolean)
    const read = all.filter(isNear(all[all.length - 1]))
    return {
      assetid,
      lowest: read.length > 0 ? Math.min(...read) : 0,
      highest: Math.max(0, ...read),
      miles: miles.at(-1)?.driven ?? 0,
      rows: own.map((row, place) => ({ ...row, assetid: assetid || row.assetid, ...miles[place] })),
      end: ending && { ...ending, ...miles[own.length] },
    }
  })
}

/** What the driver did without a truck counts to the one before, or else to the first that he took. */
function byTruck<Told extends Row>(rows: Told[]): Map<number, Told[]> {
  const trucks = new Map<number, Told[]>()
  let truck = rows.find(({ assetid }) => assetid)?.assetid ?? 0
  for (const row of rows) {
    truck = row.assetid || truck
    trucks.set(truck, [...(trucks.get(truck) ?? []), row])
  }
  return trucks
}

/** Readings farther apart are of two engine computers, the second of which began anew. One that stands alone was misread. */
const FARTHEST = 1500
const isNear = (odometer: number) => (other: number) => Math.abs(other - odometer) <= FARTHEST
/** The truck has set off a moment before anybody notices. */
const NOTICED_LATE = 1

/** What a truck ran between two readings is the driver's if he drove in between. */
function milesRead(rows: Row[]): Miles[] {
  const read = rows.flatMap(({ odometer }) => odometer || [])
  const near = read.filter((odometer) => read.filter(isNear(odometer)).length > 1)
  const counted = near.length > 0 ? near : read.slice(0, 1)
  const readings: { odometer: number; place: number }[] = []
  let driven = 0
  let lastDrive = -1
  let status: number = OFF_DUTY
  return rows.map((row, place) => {
    const odometer = counted.find((known) => known === row.odometer) ?? 0
    if (odometer) {
      const before = readings.findLast((reading) => isNear(odometer)(reading.odometer))
      const ran = before ? Math.max(0, odometer - before.odometer) : 0
      const hasDriven = before && before.place <= lastDrive
      if (hasDriven || (row.status === DRIVING && ran <= NOTICED_LATE)) driven += ran
      readings.push({ odometer, place })
    }
    // A special move, or the log of a whole hour, lies over a duty.
    if (isDutyRow(row)) status = row.status
    if (status === DRIVING) lastDrive = place
    return { odometer, driven }
  })
}

/** They are those of the first drive, and of the end of the last one. */
function milesEntered(rows: Row[], { start, end }: Entered): Miles[] {
  const lastDrive = rows.findLastIndex(({ status }) => status === DRIVING)
  const after = { odometer: end, driven: Math.max(0, end - start) }
  return [...rows.map((_, place) => (place <= lastDrive ? { odometer: start, driven: 0 } : after)), after]
}
