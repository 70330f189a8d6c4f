import { dayDelta, type HomeZone } from '../../src/core/time/clock.ts'
import type { RoadName } from '../truck/roads.ts'
import { type Asset, DISPATCHER, type Driver, firstAssets, firstDrivers } from './company.ts'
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

/** A call is open until somebody ends it, and rings until the driver has taken or refused it. */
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
  /** By person id: spans of time that the office has changed, and of which the phone doesn't know yet. */
  officeEdits: Record<number, { from: number; until: number }[]>
  days: Record<number, Record<number, DayRecord>>
  /** By person id: the stops of all his route days. Filled when they are first needed. */
  routes: Record<number, RouteItem[]>
  /** Each new day gets the driver's usual stops. False: it has none until somebody plans them. */
  isRegular: boolean
  /** By person id. An edition that knows only the present route gets the stops from this day on. */
  listedFrom: Record<number, number>
  /** The road along which all drivers are sent. Without it each drives his usual route. */
  road?: RoadName
  /** The route that each phone was sent last, as one text. */
  knownRoutes: Record<number, string>
  /** The drivers whose phones are told, with the answer to their next position, to ask for their jobs. */
  calledUp: number[]
  messages: Record<number, Message[]>
  /** What the support has each driver's phone do, until the job list brings it. */
  commands: Record<number, Message[]>
  /** By person id: the video call that waits for the driver, or that he is in. */
  calls: Record<number, VideoCall>
  /** Messages that the job list has brought. */
  announced: number[]
  /** Settings that differ from the usual ones, on all of the carrier's phones: any field of the reply to their request. */
  settings: Row
  /** The same for the job list: switches that stay, and orders that go out once, each to the next phone that asks. */
  switches: Row
  orders: Row
  /** How many pictures the server takes. */
  pictureLimit: number
  /**
   * The answer to every position. `S`: 11, the ping minutes, the ms that the engine link stays up without a driver,
   * 1 while the co-driver drives.
   */
  positionReply: { S: string; UpdateJobs: number }
  /** With each answer to a position, the carrier tells whether the co-driver drives. */
  tellsWhoDrives?: true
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
  FromID: DISPATCHER.id,
  ScheduleID: 0,
  Speed: 1,
  MessageRead: false,
})

export const nextID = (holdings: Holdings) => ++holdings.lastID

/** Of each list of `received`: its records by their keys. */
const byKey = new WeakMap<Row[], Map<string, Row>>()

/** An upload of a file sends numbers as texts. */
const keyOf = (row: Row, key: string[]) => key.map((field) => String(row[field])).join('\n')

function known(held: Row[], key: string[]): Map<string, Row> {
  const rows = byKey.get(held)
  // A test puts records into the list, too.
  if (rows?.size === held.length) return rows
  const all = new Map(held.map((row) => [keyOf(row, key), row]))
  byKey.set(held, all)
  return all
}

/** Keeps a record by its key. If it is sent again, the last version counts. */
export function keep({ received }: Holdings, kind: string, row: Row, key: string[]): void {
  received[kind] ??= []
  const held = received[kind]
  const rows = known(held, key)
  const before = rows.get(keyOf(row, key))
  if (before) held.splice(held.lastIndexOf(before), 1)
  const kept = { ...row, timesSent: Number(before?.timesSent ?? 0) + 1 }
  held.push(kept)
  rows.set(keyOf(row, key), kept)
}

/** Acts on a request once. If it comes again, because its answer got lost, it gets the first answer and changes nothing. */
export function once(
  holdings: Holdings,
  kind: string,
  row: Row,
  key: string[],
  act: () => Row | string,
): Row | string {
  const answer =
    (known(holdings.received[kind] ?? [], key).get(keyOf(row, key))?.answer as Row | undefined) ?? act()
  if (typeof answer !== 'string') keep(holdings, kind, { ...row, answer }, key)
  return answer
}

/** Pairs a truck with an engine device; an empty text for none. A device sits in one truck at a time, so others lose it. */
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

/** What is declared for a log day. A new day of which nobody has said anything has the vehicle and load of the last one. */
export function declaredFor({ days }: Holdings, person: number, day: number): DayRecord {
  const declared = days[person] ?? {}
  const last = Math.max(...Object.keys(declared).map(Number))
  if (declared[day] || !(last < day && last > 0)) return declared[day] ?? {}
  return Object.fromEntries(VEHICLE.map((name) => [name, declared[last][name]]))
}

export function declare(holdings: Holdings, person: number, day: number, change: DayRecord): void {
  const record = { ...declaredFor(holdings, person, day), ...change }
  holdings.days[person] = { ...holdings.days[person], [day]: record }
}

export function rowsOfDay(rows: LogRow[], day: number, zone: HomeZone): LogRow[] {
  const nextDay = dayDelta(day, 1, zone)
  return rows.filter(({ STARTTIME }) => day <= STARTTIME && STARTTIME < nextDay)
}
