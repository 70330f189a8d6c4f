import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { build, isShortHaulBuild } from '../../core/build.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { jobList } from '../../records/route/jobList.ts'
import { tellLeftRadius } from '../radius/leftRadius.ts'
import { processRoute } from './processRoute.ts'
import { changeRoute, knownVisits, routeOf, setVisits, workOfDayBefore } from './routeDay.ts'
import { measureRadius } from './shortHaulDistance.ts'
import { type Sample, stopRules } from './stopRules.ts'
import { noticeYard } from './yard.ts'

/** The stops have their times by the positions of a driver at work. */
export function followStops(fix: Fix): void {
  const today = todayMidnight()
  const sample = sampleOf(fix)
  const count = routeOf(today).length
  const hasStops = count > 2 || jobList.unfinishedDay > 0 || (count > 0 && isShortHaulBuild())
  const isAtWork = duty.currentDuty > SLEEPER || build.server40 === 1
  const isFollowed = isAtWork && hasStops
  const isNews = takePosition(sample, isFollowed)
  const before = routeOf(today)
  const after = isFollowed ? measureRadius(before, sample, stopRules(today)) : before
  if (changeRoute(today, after) || isNews) void storeJobState()
  if (after[1]?.outside100Nautical === sample.at) void tellLeftRadius(today, sample)
  noticeYard(after, sample.speed)
}

/** That he has left one counts also when his day is over. */
export function leaveStops(fix: Fix): void {
  if (takePosition(sampleOf(fix), false)) void storeJobState()
}

function takePosition(sample: Sample, isFollowed: boolean): boolean {
  const today = todayMidnight()
  const rules = stopRules(today)
  const canArrive = isFollowed && rules.canArrive
  const days = [workOfDayBefore(today), routeOf(today)]
  const visits = processRoute(knownVisits(), sample, days, { ...rules, canArrive })
  const isNews = visits !== knownVisits()
  // What only time brings, the next replay sees.
  if (isNews) setVisits(visits)
  return isNews
}

const sampleOf = ({ at, lat, lon, speedMetersPerSecond = 0, accuracyMeters }: Fix): Sample => ({
  at,
  lat,
  lon,
  speed: speedMetersPerSecond,
  accuracy: accuracyMeters,
})
