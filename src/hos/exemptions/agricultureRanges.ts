import { distance } from '../../core/geometry.ts'
import { MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundNextXMin, setToMidnightTz } from '../../core/time/clock.ts'
import type { GpsPoint } from '../../records/route/gpsList.ts'
import { AG_SOURCE, type RouteItem } from '../../records/route/jobList.ts'
import type { Rules } from '../rules/rules.ts'
import { pointsBetween } from '../track.ts'

/** A stretch of a log day that is exempt from the rules, as the truck is near an agriculture source. */
export type ExemptRange = {
  startExempt: number
  endExempt: number
  name: string
  jobId: number
  jobLat?: number
  jobLon?: number
  /** 2 if the driver has declared the whole day exempt. */
  forceAllDay?: 2
}

/** 150 air miles in statute miles. A range begins within the first and ends beyond the second: a drive along the edge makes one. */
const RADIUS = 172.5
const RADIUS_OUT = 172.9
/** A range that begins or ends so close to midnight is extended to midnight. */
const DAY_EDGE = 3 * MINUTE
const DAYS = 9

/** The exempt ranges of the day, then those of each of the eight days before it. */
export const agricultureRanges = (
  day: number,
  track: GpsPoint[],
  rules: Rules,
  now: number,
): ExemptRange[][] =>
  Array.from({ length: DAYS }, (_, index) => rangesOf(dayDelta(day, -index), track, rules, now))

const wholeMinute = (time: number) => roundNextXMin(time, 1)
const isExemptSource = ({ WorkName }: RouteItem) => WorkName === '1'

function rangesOf(day: number, track: GpsPoint[], rules: Rules, now: number): ExemptRange[] {
  const nextDay = dayDelta(day, 1)
  const stops = rules.route.filter((stop) => stop.JobLocationBased === AG_SOURCE && stop.routeDay === day)
  if (!stops.some(isExemptSource)) return rules.agricultureAlways ? [wholeDay(day, nextDay)] : []

  const points = pointsBetween(track, day, nextDay)
  const isToday = setToMidnightTz(now) === day
  // Today's log ends with the present minute. At 10:00:00 sharp, that is 10:01.
  const last = wholeMinute(isToday ? now + 1 : (points.at(-1)?.ts ?? day))
  return rangesWithin(measured(points, stops), nextDay - last < DAY_EDGE ? nextDay : last).map((range) => ({
    ...range,
    startExempt: range.startExempt - day < DAY_EDGE ? day : wholeMinute(range.startExempt),
  }))
}

const wholeDay = (startExempt: number, endExempt: number): ExemptRange => ({
  startExempt,
  endExempt,
  name: 'Driver Specified',
  jobId: 0,
  forceAllDay: 2,
})

type Measured = { at: number; miles: number; source?: RouteItem }

/**
 * For each position, the distance to the exempt source at which the truck was last, or else to the next one. Between
 * two stops that are no such sources it is infinite. While the truck still stands at the first of the two, its
 * positions are left out.
 */
function measured(points: GpsPoint[], stops: RouteItem[]): Measured[] {
  const hasCome = (time: number, at: number) => time > 0 && time < at
  let arrived: RouteItem | undefined
  let next = 0
  return points.flatMap(({ ts: at, lat, lon }) => {
    if (hasCome(stops[next].ItemArrive, at)) {
      arrived = stops[next]
      next = Math.min(next + 1, stops.length - 1)
    }
    const source = [arrived, stops[next]].find((stop) => stop && isExemptSource(stop))
    if (source) return [{ at, source, miles: distance(source.JobLat, source.JobLon, lat, lon, 'M') }]
    const isAtStop = arrived && !hasCome(arrived.ItemDepart, at)
    return isAtStop ? [] : [{ at, miles: Number.POSITIVE_INFINITY }]
  })
}

function rangesWithin(track: Measured[], openEnd: number): ExemptRange[] {
  const ranges: ExemptRange[] = []
  let isOpen = false
  for (const { at, miles, source } of track) {
    if (isOpen && miles >= RADIUS_OUT) {
      ranges.at(-1)!.endExempt = wholeMinute(at)
      isOpen = false
    } else if (!isOpen && source && miles < RADIUS) {
      const { JobName: name, JobID: jobId, JobLat: jobLat, JobLon: jobLon } = source
      ranges.push({ startExempt: at, endExempt: openEnd, name, jobId, jobLat, jobLon })
      isOpen = true
    }
  }
  return ranges
}
