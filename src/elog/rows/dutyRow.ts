import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, setToMidnightTz } from '../../core/time/clock.ts'
import { AS_BREAK, AS_WAITING, type CountsAs, type MoveType } from '../../records/log/duty.ts'
import {
  BREAK_ON_DUTY,
  DRIVING,
  type Duty,
  type NewElogRow,
  RECORDED,
  WAITED_AT_WELL,
} from '../../records/log/elogRow.ts'
import { type GpsPoint, gpsList } from '../../records/route/gpsList.ts'
import { beforePause, lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, isTeamToday, routeData } from '../../records/route/routeData.ts'
import { isDateAOBRD } from '../aobrd.ts'
import { setAuthority } from './authority.ts'
import { said } from './claim.ts'
import { type DayRow, dutyAt } from './dayRows.ts'
import { newRow } from './newRow.ts'

export type NewDuty = {
  status: Duty
  starttime: number
  endtime: number
  /** If not given, the last known town. */
  city?: string | null
  state?: string | null
  assetid: number | null
  /** Without a move type, the duty stays a row of its own beside an equal neighbour. */
  moveType?: MoveType
  /** If not given, the truck's present one. */
  odometer?: number
  reason?: string
  eventstatus?: number
  countsAs?: CountsAs
  /** If not given, where the truck was at `starttime`. */
  lat?: number
  lon?: number
}

/** The log row of a duty that the driver says now. It ends with its log day at the latest. */
export function dutyRow(duty: NewDuty): NewElogRow {
  const { status, starttime, assetid, moveType, countsAs } = duty
  const { city = lastPosition.city, state = lastPosition.state } = duty
  const authority = {
    waitTime: countsAs === AS_WAITING ? WAITED_AT_WELL : '',
    fhExempt: countsAs === AS_BREAK ? BREAK_ON_DUTY : '',
    moveType,
  }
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

/** The day's last truck. In which one the driver was at a certain time, `truckAt` tells. */
export const truckOf = (day: number) => routeData.manifest[day]?.RouteTracktorID || routeData.routeTractorID

/** The truck in which the driver was at that time. `rows`: those of its log day. */
export const truckAt = (rows: DayRow[], time: number) =>
  dutyAt(rows, time)?.assetid || truckOf(setToMidnightTz(time))

/**
 * The duty, placed where the driver was last seen before it. An example: at 20:00 he enters on duty 9:00-10:00 into a rest that began at
 * 7:00. If no position of that rest is known, he was still where it began.
 */
export function placedIn(rows: DayRow[], duty: NewElogRow): NewElogRow {
  const under = dutyAt(rows, duty.starttime)
  if (!under || !Number(under.lat)) return duty
  // What goes on at midnight has its row's place from where it began. He may have come home since.
  const since = under.starttime === under.logdate ? 0 : under.starttime
  const seen = spots().filter(({ at, lat }) => lat && since <= at && roundLastMin(at) <= duty.starttime)
  return { ...duty, ...textsOf(seen.toSorted((one, other) => other.at - one.at)[0] ?? under) }
}

/** What is told later belongs to the truck and the place where the driver was then: those of the duty `then`, unless that was a drive. */
export const whereHeWas = (then: DayRow | undefined): Partial<NewElogRow> => {
  if (!then || then.status === DRIVING || !then.assetid) return {}
  const { assetid, odometer, lat, lon, city, state } = then
  return { assetid, odometer, lat, lon, city, state }
}

const textsOf = ({ lat, lon }: { lat?: unknown; lon?: unknown }) => ({ lat: String(lat), lon: String(lon) })

/**
 * Where the truck was at that time, as far as the phone knows. In a pause, the nearer end tells its odometer. `goesOn`: his duty before, during and after
 * the pause. Unless he drove, the truck has stood until the phone woke, which may have come in another car.
 */
export function placeAt(
  time: number,
  goesOn: NewElogRow['status'] = DRIVING,
): Pick<NewElogRow, 'lat' | 'lon'> & { odometer?: number } {
  const { at, until, odometer } = beforePause
  const stoodUntil = goesOn === DRIVING ? (at + until) / 2 : until
  return {
    ...textsOf(spotAt(time)),
    ...(odometer && time >= roundLastMin(at) && time < roundLastMin(stoodUntil) ? { odometer } : {}),
  }
}

/**
 * The position that is nearest in time: of the track, the one before the last pause, or the last known one. The log keeps whole minutes: a
 * driver who comes home at 17:03:30 and taps Off Duty at 17:03:50 is at home in the row of 17:03.
 */
function spotAt(time: number): Spot {
  if (isDateAOBRD(dayDelta(time, 0))) return lastPosition
  const { at, until, movedAt } = beforePause
  // On the road when his phone fell asleep, the driver has halted since: there it woke. In a team, the other one may have driven on.
  const isAfterDrive = !isTeamToday() && at - movedAt < MINUTE && at + MINUTE < time && time < until
  const seenAt = isAfterDrive ? roundLastMin(until) : time
  const distance = (spot: Spot) => Math.abs(roundLastMin(spot.at) - seenAt)
  return spots().reduce((best, spot) => (distance(spot) < distance(best) ? spot : best))
}

type Spot = { at: number; lat: number; lon: number }

function spots(): Spot[] {
  // The track begins with its first position at the midnight before: nobody had seen the driver by then.
  const isSeen = ({ ts }: GpsPoint, place: number) => place > 0 || setToMidnightTz(ts) !== ts
  const track = gpsList.points.filter(isSeen).map(({ ts, lat, lon }) => ({ at: ts, lat, lon }))
  return [lastPosition, ...[beforePause, ...track].filter(({ lat }) => lat !== 0)]
}

/** The truck has moved on since the row began, so the last known town isn't the row's. */
export const isElsewhere = ({ lat, lon }: NewElogRow) =>
  lat !== String(lastPosition.lat) && lon !== String(lastPosition.lon)
