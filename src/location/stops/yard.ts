import { signal } from '../../core/signal.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { YARD } from '../../records/route/jobList.ts'
import { nearestStop } from './geofences.ts'
import { knownVisits } from './routeDay.ts'
import { stopRules } from './stopRules.ts'

/** Said with each position: the driver is in a yard of his route, or isn't. */
export const yardNoticed = signal<'in yard' | 'left yard'>()

/** Metres a second, 32 km/h: nobody goes faster in a yard. */
const ON_HIS_WAY = 9

/** The truck's engine tells its speed also without satellites. */
export function noticeSpeed(speed: number): void {
  if (speed > ON_HIS_WAY) yardNoticed.emit('left yard')
}

export const noticeYard = (speed = 0) =>
  yardNoticed.emit(speed <= ON_HIS_WAY && isInYard() ? 'in yard' : 'left yard')

/**
 * He may come there several times a day, while the office has planned one visit. A phone that wakes elsewhere, and stands there, tells
 * its second position minutes later: the first is enough here, though it ends no visit.
 */
function isInYard(): boolean {
  const { stops, workDay, MAXIMUM_ARRIVAL_DISTANCE } = stopRules(todayMidnight())
  const route = stops.filter(({ routeDay }) => routeDay === workDay)
  return knownVisits()
    .filter(({ left, awaySince }) => !left && !awaySince)
    .some((visit) => nearestStop(route, visit, MAXIMUM_ARRIVAL_DISTANCE)?.JobLocationBased === YARD)
}
