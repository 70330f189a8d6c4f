import { type HomeZone, setToMidnightTz } from '../../src/core/clock.ts'
import { type Asset, type Driver, firstAssets, firstDrivers, PLACES, type Place } from './company.ts'
import { firstLog } from './firstLogs.ts'
import type { LogRow } from './logRow.ts'
import { type RouteItem, routeOf } from './route.ts'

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
  /** Log days in which the office's own rows must win over the phone's. */
  officeDays: Record<number, number[]>
  days: Record<number, Record<number, DayRecord>>
  routes: Record<number, RouteItem[]>
  messages: Record<number, Message[]>
  /** Messages that the job list has brought. */
  announced: number[]
  /** What the carrier sets otherwise on all of its phones: any field of the settings' reply. */
  settings: Row
  /**
   * The answer to every position. `S`: 11, the ping minutes, the ms that the engine link stays up without a driver,
   * 1 while the co-driver drives.
   */
  positionReply: { S: string; UpdateJobs: number }
  /** What drivers set on their phones. */
  profiles: Record<number, { rules?: Row; profile?: Row; unlockCode?: string }>
  /** The phone on which each driver signed in last: its details as JSON. */
  devices: Record<number, { details: string; isSignedIn: boolean }>
  /** What phones sent of everything else, by its kind. */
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
    officeDays: {},
    days: {},
    routes: byDriver((driver) => routeOf(driver, now)),
    messages: byDriver((driver) => [welcome(driver)]),
    announced: [],
    settings: {},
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

/** Sent twice, it is held once: the key tells. */
export function keep(holdings: Holdings, kind: string, row: Row, key: string[]): void {
  const held = holdings.received[kind] ?? []
  const isSame = (other: Row) => key.every((field) => String(other[field]) === String(row[field]))
  holdings.received[kind] = [...held.filter((other) => !isSame(other)), row]
}

export const declaredFor = (holdings: Holdings, person: number, day: number): DayRecord =>
  holdings.days[person]?.[day] ?? {}

export function declare(holdings: Holdings, person: number, day: number, change: DayRecord): void {
  const record = { ...declaredFor(holdings, person, day), ...change }
  holdings.days[person] = { ...holdings.days[person], [day]: record }
}

export const rowsOfDay = (rows: LogRow[], day: number, zone: HomeZone) =>
  rows.filter((row) => setToMidnightTz(row.STARTTIME, zone) === day)
