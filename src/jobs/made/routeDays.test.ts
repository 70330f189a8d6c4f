import { expect, test } from 'vitest'
import { office } from '../../../sim/office.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { instantOf, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { AG_SOURCE, jobList, type RouteItem } from '../../records/route/jobList.ts'
import { setupJobListAll } from '../route/dayLists.ts'
import { emptyRouteDay, routeItem } from '../route/routeItem.ts'
import { waitingRouteChanges } from './changes/routeChanges.ts'
import { createMissingReportingLocations } from './reportingLocations.ts'
import { beginRouteDay, createMissingJobDays, updateMissingJobDays } from './routeDays.ts'

setHomeTimeZone(-6, false)

const june = (day: number, hour = 0, minute = 0) => instantOf({ year: 2026, month: 6, day, hour, minute })

const source = (JobName: string, JobID: number, due: number): RouteItem =>
  routeItem({ JobName, JobID, RouteDetailID: JobID, ScheduleDate: due, JobLocationBased: AG_SOURCE })

/** On June 10; the carrier's last route day is the 7th. */
async function lateList(edition: Partial<EditionFlags>, ...stops: RouteItem[]) {
  const day = await office()
  Object.assign(build, buildOf(edition))
  const [start, end] = emptyRouteDay(june(7), [0, 23], 4707)
  setupJobListAll([start, ...stops, end])
  return day
}

const daysOf = (items: RouteItem[]) =>
  items.map((item) => `${formatDate(item.ScheduleDate, 18)} ${item.JobName}`)
const waiting = async () =>
  (await waitingRouteChanges()).map(({ jobid, stoptime }) => `${formatDate(stoptime, 18)} ${jobid}`)

test('whoever misses the days up to today, each is made once, with the sources of the day before', async () => {
  await lateList({ agriculture: 1 }, source('Farm', 70, june(7, 9, 30)))
  const makers = [createMissingJobDays(), beginRouteDay(june(10)), updateMissingJobDays(june(9), june(10))]
  await Promise.all([...makers, createMissingJobDays()])
  expect(daysOf(jobList.joblistAll.slice(3))).toEqual(
    ['06-08-2026', '06-09-2026', '06-10-2026'].flatMap((day) => [
      `${day} 04:00 Start of Route`,
      `${day} 09:30 Farm`,
      `${day} 21:00 End of Route`,
    ]),
  )
  expect(await waiting()).toEqual(['06-08-2026 09:30 70', '06-09-2026 09:30 70', '06-10-2026 09:30 70'])
  const routes = jobList.daylist.map(({ RouteID }) => RouteID)
  expect(routes).toEqual([4707, 100000000, 100000001, 100000002])
})

test('a day with sources of its own keeps them', async () => {
  await lateList({ agriculture: 1 }, source('Farm', 70, june(7, 9)))
  setupJobListAll([...jobList.joblistAll, source('Mill', 71, june(8, 9))])
  await updateMissingJobDays(june(7), june(8))
  expect(await waiting()).toEqual([])
})

test('a clock that ran far ahead makes no days for years', async () => {
  const { time } = await lateList({ agriculture: 1 })
  time.is('2031-01-05T09:00')
  await createMissingJobDays()
  expect(jobList.joblistAll.length).toBeLessThan(40)
})

test('without a category today’s route is the only one', async () => {
  await lateList({}, source('Farm', 70, june(7, 9)))
  await beginRouteDay(todayMidnight())
  expect(daysOf(jobList.joblistAll)).toEqual([
    '06-10-2026 04:00 Start of Route',
    '06-10-2026 21:00 End of Route',
  ])
  expect(await waiting()).toEqual([])
})

test('a short-haul driver reports from his usual place on a day without a stop', async () => {
  await lateList({ shortHaulDriver: 1 }, source('Yard', 70, june(7, 5, 30)))
  setupJobListAll([
    ...jobList.joblistAll,
    ...emptyRouteDay(june(8), [4, 21]),
    ...emptyRouteDay(june(9), [6, 18]),
  ])
  await createMissingReportingLocations()
  expect(await waiting()).toEqual(['06-08-2026 12:00 70', '06-09-2026 14:00 70'])
})
