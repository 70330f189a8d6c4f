// How many miles a driver drove on a log day, by truck, and where the day ended. For the officer's file and his view of the log.
import { isSameCount, leftWith } from '../../config/lookups/odometerReadings.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { duty } from '../../records/log/duty.ts'
import { DRIVING, type NewElogRow, OFF_DUTY } from '../../records/log/elogRow.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { isDutyRow, isInSameTruck } from '../rows/dayRows.ts'
import { dutyRow } from '../rows/dutyRow.ts'

type Row = Pick<NewElogRow, 'status' | 'odometer' | 'assetid'>

/** `odometer`: 0 if it is missing or was misread. `driven`: how far the driver had driven this truck by then. */
type Miles = { odometer: number; driven: number }

export type TruckMiles = {
  assetid: number
  /** The truck's lowest and highest odometer of the day, 0 if unknown. After a change of the engine computer, only the new one's count. */
  lowest: number
  highest: number
  /** Driven by this driver. The odometers may also tell what a co-driver drove while he slept. */
  miles: number
}

/** `end`: how the day ended, with the truck that the driver had then. */
type DrivenTruck<Given, End> = TruckMiles & { rows: (Given & Miles)[]; end?: End & Miles }

/** With an AOBRD the driver may enter the day's two odometers himself. They count for all of his trucks together. */
export type Entered = { start: number; end: number }

/**
 * Where and with which odometer a log day ended. Its own rows tell only how each duty began, so the next day's first duty answers, or for
 * today the present moment. `rows`: those of both days.
 */
export function endOf(day: number, rows: NewElogRow[]): NewElogRow | undefined {
  const nextDay = dayDelta(day, 1)
  const duties = rows.filter(isDutyRow)
  const last = duties.findLast(({ logdate }) => logdate === day)
  if (day === todayMidnight()) return presentRow()
  const isYesterday = nextDay === todayMidnight()
  const next = duties.find(({ logdate }) => logdate === nextDay) ?? (isYesterday ? presentRow() : undefined)
  if (!next || !last || last.status === DRIVING) return next
  // If the day didn't end with a drive, the truck still stood where the last duty began. The phone may have gone home with the driver, and others
  // may have driven the truck by night.
  const { lat, lon, city, state } = last
  return { ...next, lat, lon, city, state, odometer: odometerAfter(last) || next.odometer }
}

/** With which odometer the driver left the truck of his day's last duty. He may have driven it since, and rested by his log. */
export const odometerAfter = ({ odometer, assetid, logdate }: NewElogRow) =>
  Math.max(Number(odometer), leftWith(Number(assetid), logdate) ?? 0)

const presentRow = () =>
  dutyRow({
    status: duty.currentDuty,
    starttime: Date.now(),
    endtime: Date.now(),
    assetid: routeData.routeTractorID,
    lat: lastPosition.lat,
    lon: lastPosition.lon,
  })

/**
 * A day by truck, as the driver took them. `end` (`endOf`) closes the last truck's, unless he has changed trucks by then. If he sat in the next truck
 * before his log had ended a drive, that drive ends with the odometer at which he left its truck.
 */
export function drivenDay<Given extends Row, End extends Row>(
  day: number,
  rows: Given[],
  end?: End,
  entered?: Entered,
): DrivenTruck<Given, Given | End>[] {
  const trucks = entered ? new Map([[0, rows]]) : byTruck(rows)
  return [...trucks].map(([assetid, own]) => {
    const next = rows[rows.indexOf(own.at(-1)!) + 1]
    const left = next && own.findLast(isDutyRow)?.status === DRIVING && leftWith(assetid, day)
    const present = !next && end && isInSameTruck({ assetid }, end) ? end : undefined
    const ending = left ? { ...next, assetid, odometer: left } : present
    const miles = entered ? milesEntered(own, entered) : milesRead(ending ? [...own, ending] : own)
    const all = miles.map(({ odometer }) => odometer).filter(Boolean)
    const read = all.filter(isNear(all[all.length - 1]))
    return {
      assetid,
      lowest: read.length > 0 ? Math.min(...read) : 0,
      highest: Math.max(0, ...read),
      miles: miles.at(-1)!.driven,
      rows: own.map((row, place) => ({ ...row, assetid: assetid || row.assetid, ...miles[place] })),
      end: ending && { ...ending, ...miles[own.length] },
    }
  })
}

/** Rows without a truck count to the truck before them, or else to the day's first one. */
function byTruck<Given extends Row>(rows: Given[]): Map<number, Given[]> {
  const trucks = new Map<number, Given[]>()
  let truck = rows.find(({ assetid }) => assetid)?.assetid ?? 0
  for (const row of rows) {
    truck = row.assetid || truck
    trucks.set(truck, [...(trucks.get(truck) ?? []), row])
  }
  return trucks
}

const isNear = (odometer: number) => (other: number) => isSameCount(other, odometer)

/** In miles. The truck has rolled so far before the log notices that it drives. */
const NOTICED_LATE = 1

/** Sums up what the truck ran while this driver drove, not a co-driver. A single reading that is far from all others was misread. */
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
    // Other rows, as a special move or an hourly position, lie over a duty and don't end it.
    if (isDutyRow(row)) status = row.status
    if (status === DRIVING) lastDrive = place
    return { odometer, driven }
  })
}

/** The driver enters two odometers a day: the first counts up to his last drive, the second after it. */
function milesEntered(rows: Row[], { start, end }: Entered): Miles[] {
  const lastDrive = rows.findLastIndex(({ status }) => status === DRIVING)
  const after = { odometer: end, driven: Math.max(0, end - start) }
  return [...rows.map((_, place) => (place <= lastDrive ? { odometer: start, driven: 0 } : after)), after]
}
