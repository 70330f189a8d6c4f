import { KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING } from '../../src/records/log/elogRow.ts'
import { timeText } from '../weeks/week.ts'
import { milesOf, type Trucker, type Yard, type YardTruck } from './yard.ts'

/** What the carrier holds is held against who drove what. */
export const faultsOf = (yard: Yard): string[] => [
  ...recordFaults(yard),
  ...yard.truckers.flatMap((trucker) => [...logFaults(yard, trucker), ...dayFaults(yard, trucker)]),
]

/** Which engine it was shows in its odometer. */
function recordFaults({ carrier, trucks }: Yard): string[] {
  return (carrier.holdings.received.engineRecords ?? []).flatMap(({ asset, at, values }) => {
    const miles = Number((values as string[])[2]) / KM_CONV
    const truck = trucks.find((one) => isNear(miles, milesOf(one), 1000))
    const isRight = truck?.ID === asset
    return isRight ? [] : [`${truck?.AN}'s record of ${timeText(Number(at))} is booked on ${asset}`]
  })
}

const TOLERANCE = 2
const isNear = (miles: number, other: number, tolerance = TOLERANCE) => Math.abs(miles - other) <= tolerance

/** More than a truck drives here in a day. */
const A_DAY = 200

/** A truck without a device, or with a dead one, counts from 0, or from the last odometer that the driver's log knows of it. */
const isOdometerOf = (truck: YardTruck, miles: number, right: number) =>
  isNear(miles, right) || (!truck.isHeard && [0, right].some((known) => isNear(miles, known, A_DAY)))

function logFaults({ carrier }: Yard, { driver, drives }: Trucker): string[] {
  const rows = carrier.holdings.logs[driver.id].filter(({ DUTYSTATUS }) => DUTYSTATUS === DRIVING)
  return drives.flatMap(({ truck, from, to, odometer }) => {
    const whose = `${driver.name}'s drive in ${truck.AN} at ${timeText(from)}`
    const row = rows.find(({ STARTTIME, ENDTIME }) => STARTTIME < to - MINUTE && ENDTIME > from + MINUTE)
    if (!row) return [`${whose} is not in his log`]
    return [
      ...(row.ASSETID === truck.ID ? [] : [`${whose} is logged under ${row.ASSETID}`]),
      ...(isOdometerOf(truck, row.ODOMETER, odometer)
        ? []
        : [`${whose} begins with ${row.ODOMETER}, not ${odometer}`]),
    ]
  })
}

function dayFaults({ carrier }: Yard, { driver, truck, odometer, load }: Trucker): string[] {
  const day = carrier.holdings.days[driver.id]?.[todayMidnight()] ?? {}
  const told = (what: string, is: unknown, should: unknown, isRight = is === should) =>
    isRight ? [] : [`${driver.name}'s ${what} is ${is}, not ${should}`]
  const trailer = carrier.holdings.assets.find(({ ID }) => ID === Number(day.TRAILERID))
  const [start, end] = [Number(day.STARTODOMETER), Number(day.ENDODOMETER)]
  return [
    ...told('truck', Number(day.TRACTORID), truck.ID),
    ...told('document', day.ROUTETRACKINGID, load.document),
    ...told('trailer', trailer?.AN ?? '', load.trailer),
    ...told('first odometer', start, odometer, isOdometerOf(truck, start, odometer)),
    // As it was when he last said something of his vehicle.
    ...told('last odometer', end, milesOf(truck), end >= start && end <= milesOf(truck) + TOLERANCE),
  ]
}
