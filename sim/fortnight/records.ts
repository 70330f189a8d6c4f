// What the carrier bills and taxes by: visits, and what he wrote down, photographed and signed.
import { HOUR, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, instantOf } from '../../src/core/time/clock.ts'
import { BORDER_CROSSED, OFF_DUTY, ON_DUTY } from '../../src/records/log/elogRow.ts'
import type { Row } from '../carrier/holdings.ts'
import { BORDER, YARD } from '../carrier/places.ts'
import { metersApart, type Spot } from '../rounds/roads.ts'
import { faultsOfEntries } from '../weeks/papers/atCarrier.ts'
import { placeOf } from '../weeks/papers/deeds.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, daysSince, markAt, type Word, type Written } from './diary.ts'
import { AT_YARD_METERS, FORGETS, type Span, seenAt, workday } from './dueLog.ts'
import { limit } from './limits.ts'
import { counts, isBetween, milesAround } from './odometers.ts'
import { PLACES } from './places.ts'
import { dayText, wrongOf } from './readers.ts'
import type { Person, Vehicle, World } from './world.ts'

/** Waiting time is billed by these minutes. */
const TOLERANCE = limit('visit times', 3 * MINUTE)
const AT_DOOR_METERS = 100
const NEXT_DOOR_METERS = 50
const PULLS_UP_MILES = 0.04
/** Metres. So exactly he halts only where he has driven to. */
const AT_PLACE_METERS = 5

const timeOf = (text: string) => {
  const [year, month, day, hour, minute, second] = text.split(/\D/).map(Number)
  return text ? instantOf({ year, month, day, hour, minute, second }) : 0
}
const clockOf = (at: number) => (at && at < Infinity ? timeText(at).split(' ')[1] : 'never')

type Halt = { spot: Spot; from: number; to: number; isFetching: boolean }

/** Where he slept at the customer's, that halt may have his visit. */
const isNextDays = limit('halt beside a customer', (halt: Halt, own: Halt[]) =>
  own.some(
    ({ spot, from, to }) =>
      metersApart(spot, halt.spot) < AT_DOOR_METERS &&
      dayDelta(from, 1) < to &&
      to < halt.from &&
      halt.from < dayDelta(from, 2),
  ),
)

/** He was at work again only hours later. */
const hasRested = limit('rest amid a night', (words: Word[], { from, to }: Span) =>
  words.some(
    ({ at, duty }, place) =>
      duty !== ON_DUTY && from < at && at < to && (words[place + 1]?.at ?? at) - at > 5 * HOUR,
  ),
)

/** Where he is with his truck, until he leaves in whatever car. He may have come in a taxi, to fetch it where it has stood. */
function haltsOf({ diary }: World, name: string): Halt[] {
  const all = diary.drives.filter(({ riders }) => riders.includes(name))
  const nearest = (spot: Spot) =>
    Object.values(PLACES).toSorted((one, other) => metersApart(one, spot) - metersApart(other, spot))[0]
  // Who only pulls up into his place, or back from there, hasn't left. It may be as far to the customer next door.
  const rides: Drive[] = []
  for (const ride of all) {
    const { from, to, spot } = ride
    const [begin, end] = ride.miles
    const last = rides.at(-1)
    const place = nearest(spot)
    const isNextDoor = metersApart(place, spot) < AT_PLACE_METERS && (!last || place !== nearest(last.spot))
    if (to - from >= MINUTE || end - begin > PULLS_UP_MILES || isNextDoor) rides.push(ride)
  }
  const isInTruck = ({ vehicle }: Drive) => !vehicle.startsWith(`${name}'s `)
  return rides.flatMap((ride, place) => {
    const { spot, to: from } = ride
    const parked = rides.slice(0, place + 1).findLast(isInTruck)
    // His first truck stands in the yard.
    if (metersApart(parked?.spot ?? PLACES['the yard'], spot) >= AT_DOOR_METERS) return []
    return [{ spot, from, to: rides[place + 1]?.from ?? Infinity, isFetching: !isInTruck(ride) }]
  })
}

/** Each stop that the office has planned has the minutes in which his truck stood there. */
export function visitFaults(world: World, person: Person, since: number): string[] {
  const { driver, name } = person
  const halts = haltsOf(world, name)
  const words = world.diary.words.filter(({ who }) => who === name)
  const seen = (at: number) => seenAt(world.diary, name, at)
  const isNear = (at: number, told: number) =>
    at === Infinity ? !told : told >= at - TOLERANCE && told <= seen(at) + TOLERANCE
  const stops = (world.carrier.holdings.routes[driver.id] ?? []).filter(
    ({ routeDay, JobID }) => routeDay >= dayDelta(since, 0) && JobID !== 0,
  )
  const workBegan = (day: number) =>
    words.find(({ at, duty }) => at > workday(person, day).from && duty === ON_DUTY)?.at ?? 0
  return stops.flatMap((stop) => {
    const { routeDay, JobID, JobLat, JobLon, JobLocationBased, JobName, ItemArrive, ItemDepart } = stop
    // Where he has slept, his visit begins with his work. If he was there for yesterday's stop, too, that visit ends then.
    const again = stops.find(
      (other) => other.routeDay > routeDay && other.JobLat === JobLat && other.JobLon === JobLon,
    )
    const endOf = (to: number) =>
      again && to > workday(person, again.routeDay).from ? workBegan(again.routeDay) : to
    const day = workday(person, routeDay)
    const door = { lat: JobLat, lon: JobLon }
    const own = halts.filter(
      ({ spot, from, to, isFetching }) =>
        to > day.from &&
        from < day.to &&
        // Who fetches his truck from the yard hasn't visited it.
        !(isFetching && JobLocationBased === YARD) &&
        metersApart(spot, door) < (JobLocationBased === YARD ? AT_YARD_METERS : AT_DOOR_METERS),
    )
    const [arrived, left] = [timeOf(ItemArrive), timeOf(ItemDepart)]
    // Who begins his work in the yard, and sets out from there, hasn't come to it on that day.
    const visits = own.filter(
      ({ from, to }) =>
        (from >= workBegan(routeDay) || JobLocationBased !== YARD) && to - seen(from) > TOLERANCE,
    )
    // Who is sent there twice, and comes once, may have done the one, the other or both. Who comes twice has done both, in turn.
    const sent = stops.filter((other) => other.routeDay === routeDay && other.JobID === JobID)
    const others = sent.filter((other) => other.ItemArrive && other.ItemArrive !== ItemArrive)
    const isInTurn = others.every(
      (other) => timeOf(other.ItemArrive) < arrived === sent.indexOf(other) < sent.indexOf(stop),
    )
    const inTurn = visits.filter(
      ({ spot }) => sent.length === 1 || metersApart(spot, door) < NEXT_DOOR_METERS,
    )
    const wasThere = inTurn.length > others.length
    const isRight =
      (isInTurn &&
        own.some(
          ({ from, to }) =>
            isNear(from < day.from ? workBegan(routeDay) : from, arrived) && isNear(endOf(to), left),
        )) ||
      halts.some((halt) => isNextDays(halt, own) && isNear(halt.from, arrived) && isNear(halt.to, left))
    const isMissed =
      !arrived &&
      JobLocationBased === YARD &&
      own.every(({ from }) => hasRested(words, { from: workBegan(routeDay), to: from }))
    if (isRight || isMissed || !(wasThere || arrived || left)) return []
    const truth = own.map(({ from, to }) => `${clockOf(from)} to ${clockOf(endOf(to))}`)
    return [
      `${dayText(routeDay)} ${JobName} has a visit from ${clockOf(arrived)} to ${clockOf(left)}, not ${truth}`,
    ]
  })
}

/** By the numbers of their cycles: 70 hours in 8 days in the US, cycle 1 in Canada. */
const CYCLES = [3, 2]

const isCrossedAtRest = limit(
  'border',
  ({ diary }: World, name: string, at: number) =>
    diary.words.findLast((word) => word.who === name && word.at <= at)?.duty === OFF_DUTY,
)

/**
 * From each border of his route on, the log has the rules of the other country. His day begins in the US. Who sleeps there has crossed it once he
 * drives on.
 */
export function borderFaults(world: World, { driver, name }: Person, since: number): string[] {
  const { routes, logs } = world.carrier.holdings
  const borders = (routes[driver.id] ?? []).filter((stop) => stop.JobLocationBased === BORDER)
  const crossed = haltsOf(world, name).filter(
    ({ spot }) => metersApart(spot, PLACES['the border']) < AT_DOOR_METERS,
  )
  const due = daysSince(since).flatMap((day) =>
    crossed
      .filter(({ from }) => dayDelta(from, 0) === day)
      .slice(0, borders.filter(({ routeDay }) => routeDay === day).length)
      .map((halt, place) => ({ ...halt, into: BORDER_CROSSED + CYCLES[place % 2] }))
      .filter(({ to }) => to < Infinity)
      .map(({ from, to, into }) => ({ at: Math.max(from, dayDelta(to, 0)), into })),
  )
  const told = logs[driver.id]
    .map(({ DUTYSTATUS, STARTTIME }) => ({ at: STARTTIME, into: DUTYSTATUS }))
    .filter(({ at, into }) => at >= since && into > BORDER_CROSSED && into < BORDER_CROSSED + 9)
  type Crossing = (typeof due)[0]
  const isToldIn = (one: Crossing) => (other: Crossing) =>
    one.into === other.into &&
    other.at >= one.at - TOLERANCE &&
    other.at <= seenAt(world.diary, name, one.at) + TOLERANCE
  const missing = due.filter((one) => !told.some(isToldIn(one)) && !isCrossedAtRest(world, name, one.at))
  const strange = told.filter((_, place) => !due.some((one) => told.findIndex(isToldIn(one)) === place))
  const textOf = ({ at, into }: Crossing) => `${timeText(at)} crosses the border into ${into}`
  return [...missing.map((one) => `${textOf(one)} untold`), ...strange.map((one) => `${textOf(one)} nowhere`)]
}

/** Records tell whole seconds. */
const isSame = (one: number, other: number) => Math.abs(one - other) < SECOND

const LOOKS_WITHIN = 15 * MINUTE

/** The truck's odometers before others moved it. */
const unheardMiles = limit(
  'adapter of the next truck',
  ({ make, diary }: World, { name }: Person, truck: Vehicle, at: number): number[] =>
    diary.drives
      .filter(({ vehicle, who }) => FORGETS.includes(make) && vehicle === truck.name && who !== name)
      .filter(({ from, to }) => from <= at && to > at - LOOKS_WITHIN)
      .map(({ miles: [begin] }) => begin),
)

/** The carrier has each paper once, with all that he photographed and signed, and no other. */
export function paperFaults(world: World, person: Person): string[] {
  const { carrier, diary, make, vehicles } = world
  const { name, driver } = person
  const { vehicleRecords = [], pictures = [], signatures = [] } = carrier.holdings.received
  const isHis = ({ PEOPLEID }: Row) => Number(PEOPLEID) === driver.id
  const papers = diary.papers.filter(({ who }) => who === name)
  const isOf =
    ({ at, paper }: Written) =>
    ({ LOGTIME, TYPE }: Row) =>
      isSame(Number(LOGTIME), at) && Number(TYPE) === paper.type
  // These have a judge of their own.
  const isEntry = (row: Row) => /(Pump|Part|Lamp) \d/.test(JSON.stringify(row))
  const strange = vehicleRecords.filter(
    (row) => isHis(row) && !isEntry(row) && !papers.some((paper) => isOf(paper)(row)),
  )
  const wrong = papers.flatMap((written) => {
    const { paper, at, spot, vehicle, miles, total, photos, isSigned } = written
    const records = vehicleRecords.filter((row) => isHis(row) && isOf(written)(row))
    const inLog = carrier.holdings.logs[driver.id].filter(
      ({ DUTYSTATUS, STARTTIME, INSPECTIONTIME }) =>
        DUTYSTATUS === paper.status && (isSame(STARTTIME, at) || isSame(Number(INSPECTIONTIME), at)),
    )
    const taken = pictures.filter((row) => isHis(row) && Number(row.PICTIME) === at)
    const signed = signatures.filter((row) => isHis(row) && Number(row.RECTIME) === at)
    const truck = vehicles.find(({ id }) => id === Number(records[0]?.ASSETID))
    const isThere = ({ LAT, LON }: Row) =>
      metersApart({ lat: Number(LAT), lon: Number(LON) }, spot) < AT_DOOR_METERS
    const around = truck ? milesAround(world, person, truck, at) : [miles, miles]
    const least = truck ? Math.min(around[0], ...unheardMiles(world, person, truck, at)) : miles
    const isRead = ({ ODOMETER }: Row) => isBetween(make, Number(ODOMETER), [least, around[1]])
    const found = {
      [`${records.length} records`]: records.length === 1,
      [`${inLog.length} rows in the log`]: !paper.status || inLog.length === 1,
      [`${taken.length} photos, not ${photos}`]: taken.length === photos,
      [`${signed.length} signatures`]: signed.length === Number(isSigned),
      [`${truck?.name}, not ${vehicle}`]: truck?.name === vehicle,
      [`another total than ${total}`]:
        !total || records.every((row) => total === `${row.FUELGALLONS} gallons for ${row.FUELCOST}`),
      'another place': [...records, ...inLog].every(isThere),
      [`the odometer ${records[0]?.ODOMETER}, not ${miles}`]:
        !paper.hasOdometer || (truck && counts(world, person, truck)) || records.every(isRead),
    }
    return wrongOf(found).map((text) => `${timeText(at)} ${paper.name} has ${text}`)
  })
  const stops = carrier.holdings.routes[driver.id] ?? []
  // Where the phone was, and at which of the stops.
  const misplaced = [...person.entries].flatMap(({ kind, number, at, place }) => {
    const row = signatures.find((one) => isHis(one) && one.CHECKNUM === `${number}`)
    if (kind !== 'delivery' || !row) return []
    const ride = diary.drives.findLast(({ riders, from }) => riders.includes(name) && from <= at)
    const off = metersApart(ride ? markAt(ride, at).spot : PLACES.home, {
      lat: Number(row.SIGNLAT),
      lon: Number(row.SIGNLON),
    })
    const found = {
      [`${Math.round(off)} m from where he was`]: off < AT_DOOR_METERS,
      [`at stop ${row.ROUTEDETAILID}, not ${place}`]: stops.some(
        (stop) => stop.RouteDetailID === Number(row.ROUTEDETAILID) && placeOf(stop) === place,
      ),
    }
    return wrongOf(found).map((text) => `${timeText(at)} delivery ${number} was signed ${text}`)
  })
  // Where his office knows more, he is asked to certify that day again.
  const standing = [...person.entries].filter(
    ({ kind, place }) =>
      kind !== 'certified day' ||
      !diary.certified.some(({ who, day, isOutdated }) => who === name && day === place && isOutdated),
  )
  return [
    ...wrong,
    ...misplaced,
    ...faultsOfEntries(standing, carrier.holdings, driver.id),
    ...strange.map(
      ({ LOGTIME, TYPE }) => `${timeText(Number(LOGTIME))} has a record ${TYPE} that nobody wrote`,
    ),
  ]
}
