import { expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { build, buildOf } from '../../core/build.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'
import { HOUR } from '../../core/units.ts'
import { AG_SOURCE, jobList } from '../../records/route/jobList.ts'
import { carrySourcesOn } from './carrySourcesOn.ts'
import { setupJobListAll } from './dayLists.ts'
import { emptyRouteDay, routeItem } from './routeItem.ts'

test.each([
  { when: 'today has none', hasChosen: false, sources: 2 },
  { when: 'the driver has settled them', hasChosen: true, sources: 1 },
])("yesterday's sources and today's are $sources when $when", async ({ hasChosen, sources }) => {
  await office()
  Object.assign(build, buildOf({ agriculture: 1 }))
  const [today, yesterday] = [todayMidnight(), dayDelta(todayMidnight(), -1)]
  const silo = { JobID: 7, JobName: 'Silo', JobLocationBased: AG_SOURCE, RouteDetailID: 70 } as const
  setupJobListAll([
    ...emptyRouteDay(yesterday, [4, 21], 4709),
    routeItem({ ...silo, RouteID: 4709, ScheduleDate: yesterday + 8 * HOUR }),
    ...emptyRouteDay(today, [4, 21], 4710),
  ])
  if (hasChosen) jobList.enterCommodityList = today + HOUR
  for (const _ of [1, 2]) await carrySourcesOn()
  expect(jobList.joblistAll.filter(({ JobName }) => JobName === 'Silo')).toHaveLength(sources)
})
