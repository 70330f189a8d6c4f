// What the trucks' devices have told the carrier, against what the trucks did.
import { DAY_UNIX, KM_CONV, MINUTE, SECOND } from '../../src/core/text/units.ts'
import { isListed } from '../truck/equip.ts'
import { timeText } from '../weeks/week.ts'
import { type Drive, milesAt } from './diary.ts'
import { hasNoTruck, MAY_BE_OFF } from './dueLog.ts'
import { limit } from './limits.ts'
import { wrongOf } from './readers.ts'
import type { Person, World } from './world.ts'

/** What a device tells while it misreads the odometer. Its records have that, too. */
export const MISREAD_KM = 5
/** In records: one a minute. */
const NIGHT = limit('many records', 480)
const SHIPPED_FIRMWARE = '312'

export function engineFaults(world: World, person: Person, drives: Drive[]): string[] {
  const { make, carrier, vehicles, diary } = world
  const { driver, name } = person
  if (make === 'none' || !isListed(make)) return []
  const records = (carrier.holdings.received.engineRecords ?? []).map(({ PEOPLEID, asset, at, values }) => {
    const [, kmh, km] = (values as string[]).map(Number)
    return {
      by: PEOPLEID,
      truck: vehicles.find(({ id }) => id === asset),
      at: Number(at),
      kmh,
      miles: km / KM_CONV,
    }
  })
  const wrong = records
    .filter(({ by }) => by === driver.id)
    .flatMap(({ truck, at, kmh, miles }) => {
      const around = [-MINUTE, MINUTE].map((ms) => (truck ? milesAt(diary, truck, at + ms) : 0))
      const moved = diary.drives.some(
        ({ vehicle, from, to }) => vehicle === truck?.name && from <= at + SECOND && at <= to + SECOND,
      )
      const found = {
        [`${Math.round(miles)} miles, not ${around.map(Math.round)}`]:
          (miles > around[0] - MAY_BE_OFF.miles && miles < around[1] + MAY_BE_OFF.miles) ||
          miles * KM_CONV === MISREAD_KM,
        [`${kmh} km/h, and stood`]: moved || kmh === 0,
      }
      return wrongOf(found).map((text) => `${timeText(at)} the engine of ${truck?.name} tells ${text}`)
    })
  const isHeard = (drive: Drive) =>
    !hasNoTruck(world, person) &&
    !diary.mute.some(
      ({ vehicle, from, to }) => vehicle === drive.vehicle && from < drive.to && drive.from < to,
    )
  /** The device still holds them, behind those of the last night or the one before: their phones may have slept since. */
  const isYetToCome = ({ vehicle, from, to }: Drive) => {
    const { id, truck } = vehicles.find(({ name }) => name === vehicle)!
    const known = records.filter((record) => record.truck?.id === id)
    const waiting = vehicles
      .flatMap(({ device }) => device?.history.held ?? [])
      .filter(
        ({ vin, at }) => vin === truck.state.vin && !known.some((one) => Math.abs(one.at - at) < MINUTE / 2),
      )
    const before = [...known, ...waiting].filter(({ at }) => at < from && from - at < 2 * DAY_UNIX)
    return before.length > NIGHT && waiting.some(({ at }) => at > from && at < to)
  }
  // The device makes a record every minute, whether a phone hears it or not.
  const silent = drives.filter(isHeard).flatMap((drive) => {
    const { vehicle, from, to } = drive
    const told = records.filter(({ truck, at }) => truck?.name === vehicle && at > from && at < to)
    const times = [from, ...told.map(({ at }) => at).toSorted((one, other) => one - other), to]
    const longest = Math.max(...times.slice(1).map((at, before) => at - times[before]))
    return longest <= MAY_BE_OFF.ms || isYetToCome(drive)
      ? []
      : [
          `${timeText(from)} the carrier lacks ${Math.round(longest / MINUTE)} minutes of ${vehicle}'s engine, driven by ${name}`,
        ]
  })
  // Whoever has sent it: the next driver's phone finds it on the device, too.
  const told = records.map(({ truck, at }) => `${Math.trunc(at / SECOND)} ${truck?.id}`)
  const twice = records
    .filter((_, place) => told.indexOf(told[place]) !== place)
    .map(({ truck, at }) => `${timeText(at)} ${truck?.name} has a record of its engine twice`)
  // Another company's truck.
  const { device, name: stranger } = vehicles.find(({ id }) => id < 0) ?? {}
  const isUpdated = device?.make === 'IOSiX' && device.setUp.firmware !== SHIPPED_FIRMWARE
  return [
    ...wrong,
    ...silent,
    ...twice,
    ...(isUpdated ? [`${stranger}'s device runs ${device.setUp.firmware}`] : []),
  ]
}
