/*
 * Checks how `setRouteDays` turns a flat list of route items into ordered, gapless days, and how
 * the home page steps through them. The clock stands on June 10, 2026, and the helpers build days
 * around it, with the day of the month as route id. Tests that call `agriculture` get several
 * days; the last one does without and gets the present route.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { build, buildOf } from '../../core/build.ts'
import { resetRecords } from '../../core/record.ts'
import { instantOf, setHomeTimeZone } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { getTodayList, jobList, type RouteItem } from '../../records/route/jobList.ts'
import { setRouteDays } from './dayLists.ts'
import { emptyRouteDay, routeItem } from './routeItem.ts'
import { routeIsToday, showDayAfter, showDayBefore } from './stepRouteDay.ts'

const at = (day: number, hour = 0, minute = 0) => instantOf({ year: 2026, month: 6, day, hour, minute })

beforeEach(() => {
  // `Date.UTC` counts months from 0, so 5 is June here, while `at` passes 6 for the same month.
  vi.useFakeTimers({ now: Date.UTC(2026, 5, 10, 16) })
  onTestFinished(() => void vi.useRealTimers())
  resetRecords()
  setHomeTimeZone(-6, false)
})

const agriculture = () => Object.assign(build, buildOf({ agriculture: 1 }))

const stop = (JobName: string, day: number, hour: number) =>
  routeItem({ JobName, JobID: 7, RouteID: day, ScheduleDate: at(day, hour) })
const route = (day: number, ...stops: RouteItem[]) => {
  const [start, end] = emptyRouteDay(at(day), [0, 18], day)
  return [start, ...stops, end]
}

const told = () =>
  jobList.daylist.map(({ routeDay, weekDayItems }) =>
    [
      formatDate(routeDay, 'MM/DD'),
      ...weekDayItems.map(({ JobName }) => JobName.replace(' of Route', '')),
    ].join(' '),
  )

test.each([
  {
    when: 'two days lie between',
    // From the 8th to the 11th are three days, so `withoutGaps` makes two, the 9th and the 10th.
    items: () => [...route(8), ...route(11)],
    days: ['06/08 Start End', '06/09 Start End', '06/10 Start End', '06/11 Start End'],
  },
  {
    when: 'the held days come before the new ones',
    // Sorting comes before filling, so the 9th and 10th are found in place and not made a second
    // time.
    items: () => [...route(8), ...route(11), ...route(9), ...route(10)],
    days: ['06/08 Start End', '06/09 Start End', '06/10 Start End', '06/11 Start End'],
  },
  {
    when: 'stops were added',
    // Barn is due at 19:00, after the end at 18:00, yet comes before it: within a day the rank of
    // start, stop and end counts before the time.
    items: () => [...route(10), stop('Barn', 10, 19), stop('Silo', 10, 7)],
    days: ['06/10 Start Silo Barn End'],
  },
  { when: 'there is nothing', items: () => [], days: [] },
])('the days are whole and in order when $when', ({ items, days }) => {
  agriculture()
  setRouteDays(items())
  expect(told()).toEqual(days)
})

test('a day of 23 hours is one day', () => {
  agriculture()
  vi.setSystemTime(instantOf({ year: 2026, month: 3, day: 9 }))
  const march = (day: number) => instantOf({ year: 2026, month: 3, day })
  setRouteDays([...emptyRouteDay(march(7), [6, 18]), ...emptyRouteDay(march(9), [6, 18])])
  // The two midnights are 47 hours apart. Dividing by 24 and rounding down would give one day, and
  // the 8th would not be filled in.
  expect(jobList.daylist.map(({ routeDay }) => routeDay)).toEqual([march(7), march(8), march(9)])
  // Six o'clock by the clock; six hours after that midnight would be 07:00.
  expect(formatDate(jobList.daylist[1].weekDayItems[0].ScheduleDate, 'HH:mm')).toBe('06:00')
})

test('a stop changed in one list is changed in all of them', () => {
  agriculture()
  setRouteDays(route(10, stop('Silo', 10, 7)))
  // The day lists hold the same objects as `joblistAll`, not copies. Index 0 is the start of the
  // route, so 1 is the silo.
  jobList.joblistAll[1].ItemArrive = at(10, 8)
  expect(getTodayList()?.weekDayItems[1].ItemArrive).toBe(at(10, 8))
})

test('the home page lists today, until the driver steps to another day', () => {
  agriculture()
  setRouteDays([...route(9, stop('Barn', 9, 7)), ...route(10)])
  expect([getTodayList()?.RouteID, routeIsToday()]).toEqual([10, true])
  // The second step finds no earlier day and stays on the 9th, so a single step forward is enough
  // to return to the 10th.
  for (const _ of [1, 2]) showDayBefore()
  expect([getTodayList()?.RouteID, routeIsToday()]).toEqual([9, false])
  showDayAfter()
  expect([getTodayList()?.RouteID, routeIsToday()]).toEqual([10, true])
})

test('an edition without a category works the present route, also when it began yesterday', () => {
  // Dairy at 14:00 stays before Mill at 9:00, because without the agriculture server the given
  // order is kept.
  setRouteDays(route(10, stop('Dairy', 10, 14), stop('Mill', 10, 9)))
  expect(told()).toEqual(['06/10 Start Dairy Mill End'])

  // No item is of today, so the whole route of the 9th is used. Its first item opens today's
  // entry, and the rest go into an entry for the 9th, which leaves just the start under today.
  setRouteDays(route(9, stop('Dairy', 9, 14)))
  expect(getTodayList()).toMatchObject({
    weekDayToday: '(TODAY)',
    weekDayItems: [{ JobName: 'Start of Route' }],
  })
})
