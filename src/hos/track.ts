import { placeFrom } from '../core/lists.ts'
import type { DayRow } from '../elog/rows/dayRows.ts'
import { type Duty, SLEEPER } from '../records/log/elogRow.ts'
import type { GpsPoint } from '../records/route/gpsList.ts'

const indexAt = (points: Pick<GpsPoint, 'ts'>[], time: number) => placeFrom(points, time, ({ ts }) => ts)

/** The first position at or after `time`; undefined outside of the track. */
export function pointAt(points: GpsPoint[], time: number): GpsPoint | undefined {
  const next = Math.max(1, indexAt(points, time))
  return points[next - 1]?.ts <= time ? points[next] : undefined
}

/** The position that is nearest in time; of two equally near ones the earlier. */
export function nearestPoint(points: GpsPoint[], time: number): GpsPoint | undefined {
  const next = indexAt(points, time)
  const distanceTo = ({ ts }: GpsPoint) => Math.abs(ts - time)
  const around = points.slice(Math.max(0, next - 1), next + 1)
  return around.sort((a, b) => distanceTo(a) - distanceTo(b))[0]
}

/** `from` and `to` belong to it. */
export const pointsBetween = <P extends Pick<GpsPoint, 'ts'>>(points: P[], from: number, to: number) =>
  points.slice(indexAt(points, from), indexAt(points, to + 1))

/** Where the driver was at work: his phone goes home with him, his truck doesn't. `least`: with `SLEEPER`, the berth counts, too. */
export const placesOfWork = <P extends { ts: number }>(places: P[], duties: DayRow[], least: Duty) =>
  duties.flatMap(({ status, starttime }, index) => {
    const until = duties[index + 1]?.starttime ?? Number.POSITIVE_INFINITY
    return status < least ? [] : pointsBetween(places, starttime, until - 1)
  })

/** Where the truck was at each of these times: while its driver is off duty, it stands where he left it. */
export function trucksWay(track: GpsPoint[], duties: DayRow[]): GpsPoint[] {
  const ofWork = new Set(placesOfWork(track, duties, SLEEPER))
  let stands: GpsPoint | undefined
  return track.map((point) => {
    if (ofWork.has(point)) stands = point
    return stands ? { ...stands, ts: point.ts } : point
  })
}
