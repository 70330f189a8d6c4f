// What the carrier bills and taxes by: visits, purchases and their photos.
import { MINUTE } from '../../src/core/text/units.ts'
import { dayDelta, instantOf } from '../../src/core/time/clock.ts'
import { metersApart, type Spot } from '../rounds/roads.ts'
import { timeText } from '../weeks/week.ts'
import type { Drive } from './diary.ts'
import { readings } from './odometers.ts'
import type { Person, World } from './world.ts'

/** Waiting time is billed by these minutes. */
const TOLERANCE = 3 * MINUTE
const AT_DOOR_METERS = 100

const timeOf = (text: string) => {
  const [year, month, day, hour, minute, second] = text.split(/\D/).map(Number)
  return text ? instantOf({ year, month, day, hour, minute, second }) : 0
}
const clockOf = (at: number) => (at ? timeText(at).split(' ')[1] : 'never')

type Halt = { spot: Spot; from: number; to: number }

const haltsOf = (drives: Drive[]): Halt[] =>
  drives.map(({ spot, to }, place) => ({ spot, from: to, to: drives[place + 1]?.from ?? Infinity }))

/** Each stop that the office has planned has the minutes in which his truck stood there. */
export function visitFaults(
  { carrier }: World,
  { driver }: Person,
  drives: Drive[],
  since: number,
): string[] {
  const halts = haltsOf(drives)
  const stops = (carrier.holdings.routes[driver.id] ?? []).filter(
    ({ routeDay, JobID }) => routeDay >= dayDelta(since, 0) && JobID !== 0,
  )
  return stops.flatMap(({ routeDay, JobLat, JobLon, JobName, ItemArrive, ItemDepart }) => {
    const own = halts.filter(
      ({ spot, from, to }) =>
        from >= routeDay &&
        from < dayDelta(routeDay, 1) &&
        to - from > TOLERANCE &&
        metersApart(spot, { lat: JobLat, lon: JobLon }) < AT_DOOR_METERS,
    )
    const [arrived, left] = [timeOf(ItemArrive), timeOf(ItemDepart)]
    const isNear = (one: number, other: number) => Math.abs(one - other) <= TOLERANCE
    const isRight = own.some(({ from, to }) => isNear(from, arrived) && isNear(to, left))
    if (own.length === 0 ? !arrived && !left : isRight) return []
    const truth = own.map(({ from, to }) => `${clockOf(from)} to ${clockOf(to)}`)
    const day = timeText(routeDay).split(' ')[0]
    return [`${day} ${JobName} has a visit from ${clockOf(arrived)} to ${clockOf(left)}, not ${truth}`]
  })
}

export function purchaseFaults({ carrier, diary, make }: World, { name }: Person): string[] {
  const { vehicleRecords = [], pictures = [], signatures = [] } = carrier.holdings.received
  return diary.purchases
    .filter(({ who }) => who === name)
    .flatMap(({ at, spot, miles, photos, isSigned }) => {
      const [record, ...more] = vehicleRecords.filter(({ LOGTIME }) => Number(LOGTIME) === at)
      const what = `${timeText(at)} fuel`
      if (!record || more.length > 0) return [`${what} has ${more.length} records too many`]
      const place = { lat: Number(record.LAT), lon: Number(record.LON) }
      const taken = pictures.filter(({ PICTIME }) => Number(PICTIME) === at)
      const names = signatures.some(({ RECTIME }) => Number(RECTIME) === at)
      return [
        ...(names === isSigned ? [] : [`${what} ${isSigned ? 'lacks its' : 'has a'} signature`]),
        ...(metersApart(place, spot) < AT_DOOR_METERS ? [] : [`${what} was bought elsewhere`]),
        ...(make === 'none' ||
        readings(make, miles).some((told) => Math.abs(Number(record.ODOMETER) - told) < 3)
          ? []
          : [`${what} tells ${record.ODOMETER}, not ${miles}`]),
        ...(taken.length === photos ? [] : [`${what} has ${taken.length} photos, not ${photos}`]),
      ]
    })
}
