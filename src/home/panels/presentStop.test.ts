import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { HOUR } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { setRouteDays } from '../../jobs/route/dayLists.ts'
import { routeItem } from '../../jobs/route/routeItem.ts'
import { jobList } from '../../records/route/jobList.ts'
import { presentStop } from './presentStop.ts'

test.each([
  { days: 0, isThere: true },
  { days: 3, isThere: true },
  { days: 20, isThere: false },
])(
  'who came to a customer $days days ago, and is not known to have left, stands there: $isThere',
  async ({ days, isThere }) => {
    await simulatedDay()
    const routeDay = dayDelta(todayMidnight(), -days)
    const came = routeDay + 6 * HOUR
    const JobName = 'Mill'
    const visit = { routeDay, place: 302, by: 'driver', came, left: 0, lat: 40, lon: -90 } as const
    jobList.visits = [visit]
    setRouteDays([
      routeItem({
        RouteDetailID: 8,
        JobID: 302,
        JobName,
        JobLat: 40,
        JobLon: -90,
        ScheduleDate: came,
        ItemStart: came,
        ItemArrive: came,
      }),
    ])
    expect(presentStop()?.JobName).toBe(isThere ? JobName : undefined)
  },
)
