import { dayDelta } from '../../core/time/clock.ts'
import type { MoveType } from '../../records/log/duty.ts'
import { type Duty, type NewElogRow, RECORDED } from '../../records/log/elogRow.ts'
import { type GpsPoint, gpsList } from '../../records/route/gpsList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { isDateAOBRD } from '../aobrd.ts'
import { setAuthority } from './authority.ts'
import { said } from './claim.ts'
import { type DayRow, isAt, tellsTime } from './dayRows.ts'
import { newRow } from './newRow.ts'

export type NewDuty = {
  status: Duty
  starttime: number
  endtime: number
  city: string
  state: string
  assetid: number | null
  /** Without one, the duty stays a row of its own beside its neighbours. */
  moveType?: MoveType
  /** The truck's present one, if not given. */
  odometer?: number
  reason?: string
  eventstatus?: number
  /** On-duty waiting time under the oil-field exemption. */
  waitTime?: boolean
  /** On-duty time that counts as the 30-minute break. */
  restBreakOnDuty?: boolean
  /** Where the truck was then, if not given. */
  lat?: number
  lon?: number
}

/** The log row of a duty that is said now, up to the end of its log day. */
export function dutyRow(duty: NewDuty): NewElogRow {
  const { status, starttime, city, state, assetid, moveType, waitTime, restBreakOnDuty } = duty
  const authority = { waitTime: waitTime ? 'W' : '', fhExempt: restBreakOnDuty ? 'B' : '', moveType }
  const row = newRow({
    status,
    starttime,
    endtime: Math.min(duty.endtime, dayDelta(starttime, 1)),
    eventstatus: duty.eventstatus ?? RECORDED,
    ...textsOf(duty.lat ? duty : spotAt(starttime)),
    city,
    state,
    assetid,
    odometer: duty.odometer ?? getCurrentOdometer(),
    reason: duty.reason ?? '',
    authority: setAuthority('', authority),
  })
  return said(row, Date.now())
}

/** As the day's manifest has it, or the present one. */
export const truckOf = (day: number) => routeData.manifest[day]?.RouteTracktorID || routeData.routeTractorID

/** Where nobody knows the truck's place at that time, it was still where the duty had begun in which this one begins. */
export function placedIn(rows: DayRow[], duty: NewElogRow): NewElogRow {
  const under = rows.find((row) => tellsTime(row) && isAt(duty.starttime)(row))
  const { at } = spotAt(duty.starttime)
  const isKnown = !under || !Number(under.lat) || (under.starttime <= at && at <= under.endtime)
  return isKnown ? duty : { ...duty, lat: under.lat, lon: under.lon }
}

const textsOf = ({ lat, lon }: { lat?: number; lon?: number }) => ({ lat: String(lat), lon: String(lon) })

/** By the track, or by the last known position when that is as near. */
function spotAt(time: number): { lat: number; lon: number; at: number } {
  const distance = (at: number) => Math.abs(at - time)
  const nearer = (best: GpsPoint, point: GpsPoint) => (distance(point.ts) < distance(best.ts) ? point : best)
  const point = gpsList.points.length > 0 && gpsList.points.reduce(nearer)
  const isTracked = point && !isDateAOBRD(dayDelta(time, 0)) && distance(point.ts) < distance(lastPosition.at)
  return isTracked ? { ...point, at: point.ts } : lastPosition
}

/** The truck has moved on since: the last known town isn't the row's. */
export const isElsewhere = ({ lat, lon }: NewElogRow) =>
  lat !== String(lastPosition.lat) && lon !== String(lastPosition.lon)
