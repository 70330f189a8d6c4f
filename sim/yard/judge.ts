import { KM_CONV, MINUTE } from '../../src/core/text/units.ts'
import { homeZoneOf, todayMidnight } from '../../src/core/time/clock.ts'
import { DRIVING, INTERMEDIATE_LOG, ON_DUTY } from '../../src/records/log/elogRow.ts'
import type { Carrier } from '../carrier/carrier.ts'
import type { Driver } from '../carrier/company.ts'
import { summaryOf } from '../carrier/summaries.ts'
import { CLEARED_AT_KM } from '../truck/devices/serial/obdAdapter.ts'
import { isListed } from '../truck/equip.ts'
import { timeText } from '../weeks/week.ts'
import {
  firstOdometers,
  MILES_TO_A_TRUCK,
  milesOf,
  sumOf,
  type TruckDay,
  type Trucker,
  type Yard,
  type YardTruck,
} from './yard.ts'

/** Compares what the carrier has been told with what really happened. */
export const faultsOf = (yard: Yard): string[] => [
  ...recordFaults(yard),
  ...strangerFaults(yard),
  ...yard.truckers.flatMap((trucker) => [
    ...drivingFaults(yard, trucker),
    ...logFaults(yard, trucker),
    ...milesFaults(yard, trucker),
    ...hourlyFaults(yard, trucker),
    ...silenceFaults(yard, trucker),
    // A driver who has no truck yet may have told nothing of his day.
    ...(trucker.truck.ID ? dayFaults(yard, trucker) : []),
    ...trucker.days.filter(({ truck }) => truck.ID).flatMap((day) => pastDayFaults(yard, trucker, day)),
  ]),
]

/** The engine records at the carrier. `truck`: the one that made the record, as its odometer shows. A misread odometer shows nothing. */
const engineRecords = ({ carrier, trucks, strangers }: Yard) =>
  (carrier.holdings.received.engineRecords ?? [])
    .map(({ asset, at, values }) => ({ asset, at: Number(at), km: Number((values as string[])[2]) }))
    .filter(({ km }) => km > MOST_MISREAD_KM)
    .map(({ asset, at, km }) => {
      const off = (one: YardTruck) => Math.abs(km / KM_CONV - milesOf(one))
      const [truck] = [...trucks, ...strangers].toSorted((one, other) => off(one) - off(other))
      return { asset, at, truck }
    })

const recordFaults = (yard: Yard): string[] =>
  engineRecords(yard)
    .filter(({ truck, asset, at }) => truck?.ID !== asset && !isOfCorrectedDrive(yard, at))
    .map(({ truck, asset, at }) => `${truck?.AN}'s record of ${timeText(at)} is booked on ${asset}`)

/** Whether the record is from a drive in which the app took the engine for another truck's, until the driver corrected that. */
const isOfCorrectedDrive = ({ truckers }: Yard, at: number) =>
  truckers.some(({ drives }) => drives.some(({ from, correctedAt = 0 }) => at >= from && at <= correctedAt))

const SHIPPED_FIRMWARE = '312'

const MOST_MISREAD_KM = 1000

/** The device makes a record every minute. Only those over Bluetooth serial make none. */
const LONGEST_SILENCE = 3 * MINUTE

function silenceFaults(yard: Yard, { driver, drives }: Trucker): string[] {
  const records = engineRecords(yard)
  return drives
    .filter(({ hasDevice, truck }) => hasDevice && isListed(truck.device!.make))
    .flatMap(({ truck, from, to }) => {
      const told = records.filter((record) => record.truck === truck && record.at > from && record.at < to)
      const times = [from, ...told.map(({ at }) => at).toSorted((one, other) => one - other), to]
      const silence = Math.max(...times.slice(1).map((at, place) => at - times[place]))
      const minutes = Math.round(silence / MINUTE)
      const what = `The carrier lacks ${minutes} minutes of ${truck.AN}'s engine`
      return silence > LONGEST_SILENCE ? [`${what} in ${driver.name}'s drive at ${timeText(from)}`] : []
    })
}

/** The app must not update another company's device, nor get it into the carrier's list. */
const strangerFaults = ({ strangers, carrier }: Yard): string[] =>
  strangers.flatMap(({ AN, device }) => {
    const { make, serial, setUp } = device!
    const owner = carrier.holdings.assets.find(({ FI }) => FI === serial)
    return [
      ...(setUp.firmware === SHIPPED_FIRMWARE || make !== 'IOSiX'
        ? []
        : [`${AN}'s device runs ${setUp.firmware}`]),
      ...(owner ? [`${AN}'s device is listed under ${owner.AN}`] : []),
    ]
  })

/** The log may begin a drive so late, and end it so late. */
const SLOWEST_BEGIN = 2 * MINUTE

/** A driver's log must have all of his driving, and no other. */
function drivingFaults({ carrier, openedAt }: Yard, { driver, drives }: Trucker): string[] {
  const rows = carrier.holdings.logs[driver.id]
    .filter(({ DUTYSTATUS, STARTTIME }) => DUTYSTATUS === DRIVING && STARTTIME > openedAt)
    .map(({ STARTTIME, ENDTIME }) => ({ from: STARTTIME, to: ENDTIME }))
  const minutes = (ms: number) => Math.round(ms / MINUTE)
  const strays = rows.map(({ from, to }) => ({ from, ms: to - from - sharedWith(drives, { from, to }) }))
  const gaps = drives.map(({ from, to }) => ({ from, ms: to - from - sharedWith(rows, { from, to }) }))
  return [
    ...strays
      .filter(({ ms }) => ms > SLOWEST_BEGIN)
      .map(
        ({ from, ms }) =>
          `${driver.name}'s log has ${minutes(ms)} minutes at ${timeText(from)} that he didn't drive`,
      ),
    ...gaps
      .filter(({ ms }) => ms > SLOWEST_BEGIN)
      .map(
        ({ from, ms }) =>
          `${driver.name}'s log lacks ${minutes(ms)} minutes of his drive at ${timeText(from)}`,
      ),
  ]
}

type Span = { from: number; to: number }

const sharedWith = (others: Span[], { from, to }: Span) =>
  others.reduce((sum, other) => sum + Math.max(0, Math.min(to, other.to) - Math.max(from, other.from)), 0)

const TOLERANCE = 2
const isNear = (miles: number, other: number, tolerance = TOLERANCE) => Math.abs(miles - other) <= tolerance

/** In miles. No truck drives more in a day here. */
const A_DAY = 300

/**
 * Whether this can be the truck's odometer between `from` and `to`. Without a working device, the phone counts: from 0, or from the last
 * odometer that the driver's log has for the truck. An OBD-II adapter tells the miles since the fault codes were cleared.
 */
const isOdometerOf = (truck: YardTruck, miles: number, from: number, to = from) =>
  (miles >= from - TOLERANCE && miles <= to + TOLERANCE) ||
  (!truck.isHeard && [0, from, from - CLEARED_AT_KM / KM_CONV].some((known) => isNear(miles, known, A_DAY)))

function logFaults({ carrier }: Yard, { driver, drives }: Trucker): string[] {
  const rows = carrier.holdings.logs[driver.id].filter(({ DUTYSTATUS }) => DUTYSTATUS === DRIVING)
  return drives.flatMap(({ truck, from, to, correctedAt, named }) => {
    const whose = `${driver.name}'s drive in ${truck.AN} at ${timeText(from)}`
    // The drive has two rows where the app finds out in the first minutes which truck it is, from midnight on, and where another phone had
    // the link to the truck's device at first. The first one in this truck tells the odometer, and the last one the truck.
    const ofDrive = rows.filter(
      ({ STARTTIME, ENDTIME }) => STARTTIME < to - MINUTE && ENDTIME > from + MINUTE,
    )
    const last = ofDrive.at(-1)
    const row = ofDrive.find(({ ASSETID }) => ASSETID === truck.ID) ?? last
    if (!row || !last) return [`${whose} is not in his log`]
    // A row may tell several drives: a short halt doesn't end one in the log. The first of them counts.
    const { odometer } = drives.find((drive) => drive.to - MINUTE > row.STARTTIME)!
    // The phone may have counted the way on from the odometer of the truck that the driver had named.
    const stands = named ? milesOf(named) : 0
    const isCountedOn =
      row.ASSETID === named?.ID && isOdometerOf(named, row.ODOMETER, stands - A_DAY, stands + A_DAY)
    return [
      ...([truck.ID, named?.ID].includes(last.ASSETID) || correctedAt
        ? []
        : [`${whose} is logged under ${last.ASSETID}`]),
      ...(correctedAt ||
      isCountedOn ||
      isOdometerOf(truck, row.ODOMETER, odometer, odometer + MILES_TO_A_TRUCK)
        ? []
        : [`${whose} begins with ${row.ODOMETER}, not ${odometer}`]),
    ]
  })
}

/** The log gets a row for each full hour of driving, and at midnight. Each must tell an odometer of the way. */
function hourlyFaults({ carrier }: Yard, { driver, drives }: Trucker): string[] {
  return drives
    .filter(({ truck, correctedAt, named }) => truck.isHeard && !correctedAt && !named)
    .flatMap(({ truck, from, to, odometer, endOdometer }) =>
      carrier.holdings.logs[driver.id]
        .filter(({ DUTYSTATUS }) => DUTYSTATUS === INTERMEDIATE_LOG || DUTYSTATUS === DRIVING)
        .filter(({ STARTTIME }) => STARTTIME > from + MINUTE && STARTTIME < to - MINUTE)
        .filter(({ ODOMETER }) => ODOMETER < odometer - TOLERANCE || ODOMETER > endOdometer + TOLERANCE)
        .map(
          ({ STARTTIME, ODOMETER, DUTYSTATUS }) =>
            `${driver.name}'s row ${DUTYSTATUS} of ${timeText(STARTTIME)} tells ${ODOMETER} in ${truck.AN}, not ${odometer} to ${endOdometer}`,
        ),
    )
}

/** Each mile that the driver drove must stand in his log once. Without a device, nobody counts the miles while his phone is off. */
function milesFaults({ carrier }: Yard, { driver, drives }: Trucker): string[] {
  if (drives.some(({ correctedAt, isUncounted }) => correctedAt || isUncounted)) return []
  const duties = carrier.holdings.logs[driver.id]
    .filter(({ DUTYSTATUS }) => DUTYSTATUS <= ON_DUTY)
    .toSorted((one, other) => one.STARTTIME - other.STARTTIME)
  const logged = duties.flatMap((row, place) => {
    const isHis = row.DUTYSTATUS === DRIVING && drives.some(({ from }) => row.ENDTIME > from)
    // As an officer counts: a drive ends with the next odometer of its truck.
    const next = duties.slice(place + 1).find(({ ASSETID }) => ASSETID === row.ASSETID) ?? row
    return isHis ? [next.ODOMETER - row.ODOMETER] : []
  })
  const driven = drives.map(({ odometer, endOdometer }) => endOdometer - odometer)
  const [inLog, onRoad, tolerance] = [sumOf(logged), sumOf(driven), TOLERANCE * drives.length]
  return inLog <= onRoad + tolerance && inLog >= onRoad - tolerance
    ? []
    : [`${driver.name}'s log has ${inLog} miles of driving (${logged}), not ${onRoad} (${driven})`]
}

const CENTRAL = homeZoneOf(-6)

const shownOf = ({ holdings }: Carrier, driver: Driver, day: number) =>
  summaryOf({ carrier: holdings, driver, zone: CENTRAL }, day)

function dayFaults({ carrier }: Yard, trucker: Trucker): string[] {
  const { driver, truck, drives, load } = trucker
  const [taken, driven] = firstOdometers(trucker)
  const day = shownOf(carrier, driver, todayMidnight())
  const fault = (what: string, is: unknown, should: unknown, isRight = is === should) =>
    isRight ? [] : [`${driver.name}'s ${what} is ${is}, not ${should}`]
  const trailer = carrier.holdings.assets.find(({ ID }) => ID === Number(day.TRAILERID))
  const [start, end] = [Number(day.STARTODOMETER), Number(day.ENDODOMETER)]
  // The phone may not have heard the engine of a truck that the driver hasn't driven today.
  const isDriven = drives.some((drive) => drive.truck === truck && drive.to > todayMidnight())
  return [
    ...fault('truck', Number(day.TRACTORID), truck.ID),
    ...fault('document', day.ROUTETRACKINGID, load.document),
    ...fault('trailer', trailer?.AN ?? '', load.trailer),
    ...fault(
      'first odometer',
      start,
      taken,
      isOdometerOf(truck, start, taken, driven) || (start === 0 && !isDriven),
    ),
    // It may be the odometer of the moment at which the driver last changed something in his papers.
    ...fault('last odometer', end, milesOf(truck), end >= start && end <= milesOf(truck) + TOLERANCE),
  ]
}

/** The carrier must have the driver's truck of that day, with its first and last odometer. If he didn't drive it, they may be unknown. */
function pastDayFaults({ carrier }: Yard, { driver }: Trucker, past: TruckDay): string[] {
  const { day, truck, isDriven, first, last } = past
  const told = shownOf(carrier, driver, day)
  const [start, end] = [Number(told.STARTODOMETER), Number(told.ENDODOMETER)]
  const isOf = (miles: number, right: [number, number]) =>
    isOdometerOf(truck, miles, ...right) || (miles === 0 && !isDriven)
  const whose = `${driver.name}'s day of ${timeText(day)}`
  return [
    ...(Number(told.TRACTORID) === truck.ID ? [] : [`${whose} has truck ${told.TRACTORID}, not ${truck.ID}`]),
    ...(isOf(start, first) ? [] : [`${whose} begins with ${start}, not ${first[0]}`]),
    ...(isOf(end, last) ? [] : [`${whose} ends with ${end}, not ${last[0]}`]),
  ]
}
