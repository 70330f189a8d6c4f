import { dayDelta } from '../../../core/time/clock.ts'
import type { GpsPoint } from '../../../records/route/gpsList.ts'

/** The day's positions, each time once. The very instant of midnight belongs to neither day. */
export function trackOfDay(points: GpsPoint[], day: number): GpsPoint[] {
  const nextDay = dayDelta(day, 1)
  return points.filter(({ ts }, index) => ts > day && ts < nextDay && ts !== points[index - 1]?.ts)
}

/** For a bearing below so many degrees, the arrow with that angle. */
const ARROWS: [below: number, angle: number][] = [
  [14, 0],
  [36, 27],
  [59, 45],
  [81, 72],
  [104, 90],
  [126, 117],
  [146, 135],
  [169, 157],
  [194, 180],
  [221, 207],
  [246, 235],
  [264, 257],
  [284, 270],
  [306, 297],
  [326, 315],
  [347, 337],
  // Some receivers say 360 for north.
  [361, 0],
]

export const ARROW_ANGLES = ARROWS.map(([, angle]) => angle)

/** Undefined for a negative bearing, which stands for none. */
export const arrowAngle = (bearing: number): number | undefined =>
  bearing < 0 ? undefined : ARROWS.find(([below]) => bearing < below)?.[1]
