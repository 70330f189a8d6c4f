// Within 150 air miles of a source of his day's route, a farm driver is exempt from the rules.

import { distance } from '../../core/geometry.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { getViolations } from '../../hos/violations.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { AG_SOURCE, joblist, type RouteItem } from '../../records/route/jobList.ts'
import { AIR_MILES_150, airMiles } from './airMiles.ts'

const { after } = ownTimers()

/** Statute miles, 0.4 outside the radius. A driver who is farther out is told his way back to here. */
const EDGE = 172.9

const latest = record(() => ({ isTrucks: false }))

/**
 * After each position: whether the driver is exempt now, and how far it is to the edge. The truck's place counts. That of the phone alone does
 * only until the first position from the truck.
 */
export function noteAgriculture({ at, lat, lon }: Fix, isAboard: boolean): void {
  if (latest.isTrucks && !isAboard) return
  latest.isTrucks = isAboard
  const source = sourceInForce(joblist())
  const wasExempt = agExemption.agExempt
  const miles = source && distance(source.JobLat, source.JobLon, lat, lon, 'M')
  const agExempt = miles !== undefined && miles < AIR_MILES_150
  const toEdge = miles === undefined ? 0 : agExempt ? AIR_MILES_150 - miles : Math.abs(miles - EDGE)
  Object.assign(agExemption, {
    agExempt,
    agDist: airMiles(toEdge),
    source: source && {
      lat: source.JobLat,
      lon: source.JobLon,
      at,
      name: source.JobName,
      jobId: source.JobID,
    },
  })
  if (agExempt !== wasExempt)
    after('rules of a farm driver', 2 * SECOND, () => getViolations(eLogData.currentLogDate))
}

const isSource = ({ JobLocationBased }: RouteItem) => JobLocationBased === AG_SOURCE
const isExempt = (stop: RouteItem) => isSource(stop) && stop.WorkName === '1'

/**
 * The exempt source that the driver heads for, is at or came from last. There is none while he heads for one that isn't
 * exempt, unless he comes from an exempt one.
 */
export function sourceInForce(route: RouteItem[]): RouteItem | undefined {
  const stops = route.slice(1, -1)
  if (stops.length === 1 && isExempt(stops[0])) return stops[0]
  let cameFrom: RouteItem | undefined
  for (const [index, stop] of stops.entries()) {
    if (!isSource(stop)) continue
    if (isExempt(stop)) {
      cameFrom = stop
      if (!stop.ItemArrive || !stop.ItemDepart) return stop
    } else {
      const before = stops[index - 1]
      const followsNone = index === 0 || (isSource(before) && !isExempt(before))
      if (!stop.ItemArrive && followsNone) return undefined
    }
  }
  return cameFrom
}
