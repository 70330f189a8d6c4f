import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { tellLeftRadius } from '../radius/leftRadius.ts'
import { processRoute } from './processRoute.ts'
import { changeRoute, knownVisits, leftOver, routeOf, setVisits } from './routeDay.ts'
import { measureRadius } from './shortHaulDistance.ts'
import { type Sample, stopRules } from './stopRules.ts'
import { noticeYard } from './yard.ts'

/** The stops have their times by the positions of a driver at work; that he leaves one counts at any time. */
export function followStops(fix: Fix): void {
  const today = todayMidnight()
  const before = routeOf(today)
  const isAtWork = duty.currentDuty > SLEEPER || build.server40 === 1
  const late = leftOver(today)
  const hasStops = before.length + late.length > 2 || (before.length > 0 && isShortHaulBuild())
  const isFollowed = isAtWork && hasStops
  const rules = stopRules(today)
  const sample = sampleOf(fix)
  const days = isFollowed ? [late, before] : []
  const isNews = setVisits(processRoute(knownVisits(), sample, days, rules))
  const after = isFollowed ? measureRadius(routeOf(today), sample, rules) : routeOf(today)
  if (changeRoute(today, after) || isNews) void storeJobState()
  if (after[1]?.outside100Nautical === sample.at) void tellLeftRadius(today, sample)
  noticeYard(after, sample.speed)
}

const sampleOf = ({ at, lat, lon, speedMetersPerSecond = 0, accuracyMeters }: Fix): Sample => ({
  at,
  lat,
  lon,
  speed: speedMetersPerSecond,
  accuracy: accuracyMeters,
})
