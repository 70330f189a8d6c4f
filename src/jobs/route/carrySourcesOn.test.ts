/*
 * Checks that yesterday's agriculture sources are carried on to today until the driver settles
 * today's list. The cases differ in how he settles it, if at all, and then count the silos of both
 * days.
 */
import { expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { build, buildOf } from '../../core/build.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { AG_SOURCE, jobList, sourcesOf } from '../../records/route/jobList.ts'
import { changeStops } from '../made/stops.ts'
import { carrySourcesOn } from './carrySourcesOn.ts'
import { setupJobListAll } from './dayLists.ts'
import { emptyRouteDay, routeItem } from './routeItem.ts'

function openList() {
  // A time after today's midnight makes `carrySourcesOn` return early.
  jobList.enterCommodityList = Date.now()
}

async function takeOff() {
  await carrySourcesOn()
  const today = todayMidnight()
  expect(await changeStops(today, { removed: sourcesOf(today) })).toBe(true)
}

test.each([
  { when: 'today has none', settles: undefined, sources: 2 },
  { when: 'the driver has opened their list', settles: openList, sources: 1 },
  { when: 'he has taken today’s off', settles: takeOff, sources: 1 },
])("yesterday's sources and today's are $sources when $when", async ({ settles, sources }) => {
  await office()
  // Without agriculture nothing is carried on, and the first case would count 1 instead of 2.
  Object.assign(build, buildOf({ agriculture: 1 }))
  const [today, yesterday] = [todayMidnight(), dayDelta(todayMidnight(), -1)]
  const silo = { JobID: 7, JobName: 'Silo', JobLocationBased: AG_SOURCE, RouteDetailID: 70 } as const
  setupJobListAll([
    ...emptyRouteDay(yesterday, [4, 21], 4709),
    routeItem({ ...silo, RouteID: 4709, ScheduleDate: yesterday + 8 * HOUR }),
    ...emptyRouteDay(today, [4, 21], 4710),
  ])
  await settles?.()
  // Called twice, since a repeat must neither add a third silo nor bring back one that was taken
  // off.
  for (const _ of [1, 2]) await carrySourcesOn()
  expect(jobList.joblistAll.filter(({ JobName }) => JobName === 'Silo')).toHaveLength(sources)
})
