import type { HomeZone } from '../../src/core/time/clock.ts'
import { homeZoneOf } from '../../src/core/time/clock.ts'
import type { Driver } from './company.ts'
import type { Holdings, Row } from './holdings.ts'

/** One request of a phone. */
export type Visit = {
  fields: Row
  now: number
  /** The clock by which the phone counts its log days. */
  zone: HomeZone
  /** The server that was asked, without a path. */
  origin: string
  carrier: Holdings
}

/** A request that comes with the user name and key of a driver. */
export type Call = Visit & { driver: Driver }

/** Returns the reply's own fields, or the reason why the request is refused. */
export type Handler<Request = Call> = (request: Request) => Row | string

export const numberOf = (value: unknown) => Number(value) || 0
export const listOf = (value: unknown): Row[] => (Array.isArray(value) ? value : [])

/** A phone sends the offset that is in force, summer time included, as a positive number west of UTC. */
export function zoneOf({ TIMEZONE, DST, DST_NOT_USED }: Row): HomeZone {
  const noDst = numberOf(DST_NOT_USED) === 1
  const summer = numberOf(DST) === 1 && !noDst ? 1 : 0
  return homeZoneOf(-numberOf(TIMEZONE) - summer, noDst)
}
