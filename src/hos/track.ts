import type { GpsPoint } from '../records/route/gpsList.ts'

/** Where the first point at or after that time stands in the track; its length when there is none. */
function indexAt(points: Pick<GpsPoint, 'ts'>[], time: number): number {
  let from = 0
  let to = points.length
  while (from < to) {
    const middle = (from + to) >> 1
    if (points[middle].ts < time) from = middle + 1
    else to = middle
  }
  return from
}

/** The first position at or after `time`; undefined outside of the track. */
export function pointAt(points: GpsPoint[], time: number): GpsPoint | undefined {
  const next = Math.max(1, indexAt(points, time))
  return points[next - 1]?.ts <= time ? points[next] : undefined
}

/** The position that is nearest in time; of two equally near ones the earlier. */
export function nearestPoint(points: GpsPoint[], time: number): GpsPoint | undefined {
  const next = indexAt(points, time)
  const [before, after] = [points[next - 1], points[next]]
  return before && after ? (after.ts - time < time - before.ts ? after : before) : (before ?? after)
}

/** `from` and `to` belong to it. */
export const pointsBetween = <P extends Pick<GpsPoint, 'ts'>>(points: P[], from: number, to: number) =>
  points.slice(indexAt(points, from), indexAt(points, to + 1))
