import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { tellLeftRadius } from '../radius/leftRadius.ts'
import { NOT_LEAVING, processRoute } from './processRoute.ts'
import { changeRoute, lateStops, nightStop, routeOf } from './routeDay.ts'
import { type Sample, stopRules } from './stopRules.ts'
import { clearTravel, countTravel, type Route } from './stopTimes.ts'
import { noticeYard } from './yard.ts'

const live = record(() => ({ leaving: NOT_LEAVING, leavingYesterdays: NOT_LEAVING }))

/** Today's stops are begun, arrived at and left by the positions of a driver at work. */
export function followStops(fix: Fix): void {
  const today = todayMidnight()
  const before = routeOf(today)
  const isAtWork = duty.currentDuty > SLEEPER
  const sample = sampleOf(fix)
  if (lateStops(today).length > 0) finishYesterdays(dayDelta(today, -1), sample)
  if (before.length === 0 || !(isAtWork || build.server40) || !(before.length > 2 || isShortHaulBuild())) {
    noticeYard(before, sample.speed)
    return
  }

  const rules = { ...stopRules(today, { isAtWork }), yesterdays: nightStop(today) }
  const { route, leaving } = processRoute(before, live.leaving, sample, rules)
  live.leaving = leaving
  const after = withOneTravel(route)
  trace(before, after, sample)
  if (changeRoute(today, after)) void storeJobState()
  if (after[1]?.outside100Nautical === sample.at) void tellLeftRadius(today, sample)
  noticeYard(after, sample.speed)
}

/** Who stood at a stop over midnight leaves it on the next day. While he works on, he may still arrive at one. */
function finishYesterdays(yesterday: number, sample: Sample): void {
  const before = routeOf(yesterday)
  const rules = stopRules(yesterday, { isAtWork: true })
  const { route, leaving } = processRoute(before, live.leavingYesterdays, sample, rules)
  live.leavingYesterdays = leaving
  if (changeRoute(yesterday, route)) void storeJobState()
}

const sampleOf = ({ at, lat, lon, speedMetersPerSecond = 0, accuracyMeters }: Fix): Sample => ({
  at,
  lat,
  lon,
  speed: speedMetersPerSecond,
  accuracy: accuracyMeters,
})

/** The carrier's word on one stop may have begun a second drive. */
const withOneTravel = (route: Route): Route =>
  countTravel(route)
    .slice(1)
    .reduce((rest: Route, index) => clearTravel(rest, index), route)

function trace(before: Route, after: Route, { speed }: Sample): void {
  for (const [index, { ItemArrive, ItemDepart }] of after.entries()) {
    if (ItemArrive && !before[index].ItemArrive)
      deviceLog(`saveGISFromBackground: In Range, speed = ${speed}, m = ${index}`)
    if (ItemDepart && !before[index].ItemDepart)
      deviceLog(`setItemDepart: ItemDepart[${index}] = ${formatDate(ItemDepart, 7)}`)
  }
}
