import { dayDelta, type HomeZone } from '../../src/core/time/clock.ts'
import type { RoadName } from '../truck/roads.ts'
import { type Asset, type Driver, firstAssets, firstDrivers } from './company.ts'
import { firstLog } from './firstLogs.ts'
import type { LogRow } from './logRow.ts'
import { PLACES, type Place } from './places.ts'
import type { RouteItem } from './route/routeDays.ts'

/** What a phone sent, as it sent it. */
export type Row = Record<string, unknown>

export type Message = {
  MessageID: number
  Message: string
  FromID: number
  ScheduleID: number
  Speed: number
  MessageRead: boolean
}

/** It is open until somebody ends it, and rings until the driver has decided. */
export type VideoCall = { Channel: string; CallMessage: string; CallTime: number }

/** What a driver declared for a log day: truck, trailers, odometers, shipping document. */
export type DayRecord = Row & { certifiedAt?: number }

export type RestorePoint = { at: number; day: number; rows: LogRow[] }

/** All that the carrier's server knows. Plain data: a test reads it over HTTP too. */
export type Holdings = {
  drivers: Driver[]
  assets: Asset[]
  places: Place[]
  /** By person id, in order of their start. 0 holds what a phone recorded while nobody was signed in. */
  logs: Record<number, LogRow[]>
  restorePoints: Record<number, RestorePoint[]>
  /** Time in which the office's own rows must win over the phone's. */
  officeEdits: Record<number, { from: number; until: number }[]>
  days: Record<number, Record<number, DayRecord>>
  /** Every route day of a driver, from when his phone first asks. */
  routes: Record<number, RouteItem[]>
  /** It plans each day when that has come, and all of them alike. */
  isRegular: boolean
  /** The first of the days that it tells a driver whose edition knows the present route only. */
  listedFrom: Record<number, number>
  /** Where all trucks are sent; without it each drives his usual route. */
  road?: RoadName
  /** The route that each phone was sent last, as one text. */
  knownRoutes: Record<number, string>
  /** Whose phones are told to ask for their jobs. */
  calledUp: number[]
  messages: Record<number, Message[]>
  /** What the support has each driver's phone do, until the job list brings it. */
  commands: Record<number, Message[]>
  /** By which the office would see a driver now. */
  calls: Record<number, VideoCall>
  /** Messages that the job list has brought. */
  announced: number[]
  /** What the carrier sets otherwise on all of its phones: any field of the settings' reply. */
  settings: Row
  /** The same for the job list: switches that stay, and orders that go out once, each to the next phone that asks. */
  switches: Row
  orders: Row
  /** How many pictures it takes. */
  pictureLimit: number
  /**
   * The answer to every position. `S`: 11, the ping minutes, the ms that the engine link stays up without a driver,
   * 1 while the co-driver drives.
   */
  positionReply: { S: string; UpdateJobs: number }
  /** What drivers set on their phones. */
  profiles: Record<number, { rules?: Row; profile?: Row; unlockCode?: string }>
  /** The phone on which each driver signed in last: its details as JSON. */
  devices: Record<number, { details: string; isSignedIn: boolean }>
  /** What phones sent of everything else, by its kind, and how often: `timesSent`. */
  received: Record<string, Row[]>
  lastID: number
}

export function firstHoldings(now: number): Holdings {
  const drivers = firstDrivers()
  const byDriver = <T>(make: (driver: Driver) => T): Record<number, T> =>
    Object.fromEntries(drivers.map((driver) => [driver.id, make(driver)]))
  return {
    drivers,
    assets: firstAssets(),
    places: Object.values(PLACES),
    logs: byDriver((driver) => firstLog(driver, now)),
    restorePoints: {},
    officeEdits: {},
    days: {},
    routes: {},
    isRegular: true,
    listedFrom: {},
    knownRoutes: {},
    calledUp: [],
    messages: byDriver((driver) => [welcome(driver)]),
    commands: {},
    calls: {},
    announced: [],
    settings: {},
    switches: {},
    orders: {},
    pictureLimit: 10_000,
    positionReply: { S: '11,,,', UpdateJobs: 0 },
    profiles: {},
    devices: {},
    received: {},
    lastID: 7000,
  }
}

const welcome = (driver: Driver): Message => ({
  MessageID: 90000 + driver.id,
  Message: `Good morning ${driver.name}. Gateway Cold Storage moved its receiving to <b>dock 4</b>.`,
  FromID: 50100,
  ScheduleID: 0,
  Speed: 1,
  MessageRead: false,
})

export const nextID = (holdings: Holdings) => ++holdings.lastID

/** Sent twice, it is held once: the key tells. The last sent counts. */
export function keep(holdings: Holdings, kind: string, row: Row, key: string[]): void {
  holdings.received[kind] ??= []
  const held = holdings.received[kind]
  const known = find(holdings, kind, row, key)
  if (known) held.splice(held.indexOf(known), 1)
  held.push({ ...row, timesSent: Number(known?.timesSent ?? 0) + 1 })
}

const find = ({ received }: Holdings, kind: string, row: Row, key: string[]) =>
  received[kind]?.find((other) => key.every((field) => isSame(other[field], row[field])))

/** A form sends numbers as texts. A day holds thousands of positions, and their numbers needn't become texts. */
const isSame = (one: unknown, other: unknown) =>
  typeof one === 'number' && typeof other === 'number' ? one === other : String(one) === String(other)

/** A request that comes again, because its answer got lost, is answered as the first time and changes nothing. */
export function once(
  holdings: Holdings,
  kind: string,
  row: Row,
  key: string[],
  act: () => Row | string,
): Row | string {
  const answer = (find(holdings, kind, row, key)?.answer as Row | undefined) ?? act()
  if (typeof answer !== 'string') keep(holdings, kind, { ...row, answer }, key)
  return answer
}

/** The truck's engine device; an empty text for none. A device is plugged into one truck at a time. */
export function pair({ assets }: Holdings, truck: number, device: string): void {
  for (const asset of assets) {
    if (asset.ID === truck) asset.FI = device
    else if (asset.FI === device) asset.FI = ''
  }
}

const VEHICLE = [
  ...['TRACTORID', 'TRACTORLICENSE', 'TRUCKNUMBER', 'DEV'],
  ...['TRAILERID', 'TRAILERLICENSE', 'TRAILERVIN', 'LTETRAILERNUMBER'],
  ...['CODRIVERID', 'ROUTETRACKINGID'],
]

/** A new day of which nobody has said anything yet goes on with the vehicle and the load of the last one. */
export function declaredFor({ days }: Holdings, person: number, day: number): DayRecord {
  const known = days[person] ?? {}
  const last = Math.max(...Object.keys(known).map(Number))
  if (known[day] || !(last < day && last > 0)) return known[day] ?? {}
  return Object.fromEntries(VEHICLE.map((name) => [name, known[last][name]]))
}

export function declare(holdings: Holdings, person: number, day: number, change: DayRecord): void {
  const record = { ...declaredFor(holdings, person, day), ...change }
  holdings.days[person] = { ...holdings.days[person], [day]: record }
}

export function rowsOfDay(rows: LogRow[], day: number, zone: HomeZone): LogRow[] {
  const nextDay = dayDelta(day, 1, zone)
  return rows.filter(({ STARTTIME }) => day <= STARTTIME && STARTTIME < nextDay)
}
