import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { computed } from 'vue'
import { deviceLogWishes } from '../../core/deviceLog.ts'
import { resetRecords } from '../../core/record.ts'
import { dayDelta, setHomeTimeZone } from '../../core/time/clock.ts'
import { jobList, type RouteItem } from '../../records/route/jobList.ts'
import { leftOver, pastStops, setVisits } from './routeDay.ts'
import { clock, DAY, dayOf, haltAt, stop } from './testing/road.ts'

beforeEach(() => {
  vi.useFakeTimers({ now: clock('12:00') })
  onTestFinished(() => void vi.useRealTimers())
  resetRecords()
  setHomeTimeZone(0, true)
})

const dayAgo = (days: number, ...stops: RouteItem[]) =>
  dayOf(stops).map((item) => ({ ...item, routeDay: dayDelta(DAY, -days) }))

test.each([
  { named: [], changed: [1, 0] },
  { named: [2], changed: [2, 1, 0] },
  // Of the first day, nobody knows any more what was due on the day before.
  { named: [3], changed: [1, 0] },
])('new visits change the stops of $changed days ago, if those of $named are named', ({ named, changed }) => {
  const ago = [3, 2, 1, 0]
  const ScheduleDate = clock('8:00')
  jobList.joblistAll = ago.flatMap((days) =>
    dayAgo(days, stop('Mill', 10, { ScheduleDate: dayDelta(ScheduleDate, -days) })),
  )
  const reached = computed(() =>
    ago.filter((days) =>
      jobList.joblistAll.some((item) => item.routeDay === dayDelta(DAY, -days) && item.ItemArrive > 0),
    ),
  )
  expect(reached.value).toEqual([])
  const visits = ago.map((days) =>
    haltAt(10, `${8 - 24 * days}:00`, `${9 - 24 * days}:00`, dayDelta(DAY, -days)),
  )
  const days = named.map((days) => dayDelta(DAY, -days))
  expect([setVisits(visits, ...days), setVisits(visits, ...days)]).toEqual([true, false])
  // The home page shows them at once.
  expect(reached.value).toEqual(changed)
})

test.each([
  { left: '-', isOpen: true },
  { left: '7:00', isOpen: true },
  { left: '-60:00', isOpen: false },
])('a stop of three days ago, left at $left, may still get other times: $isOpen', ({ left, isOpen }) => {
  const ItemDepart = left === '-' ? 0 : clock(left)
  const [mill, port] = [stop('Mill', 10, { ItemArrive: clock('-62:00'), ItemDepart }), stop('Port', 5)]
  jobList.joblistAll = [...dayAgo(20, mill), ...dayAgo(3, mill), ...dayAgo(2, port), ...dayAgo(0, port)]
  const names = pastStops().flatMap(({ JobID, JobName }) => (JobID ? [JobName] : []))
  expect(names).toEqual(isOpen ? ['Mill', 'Port'] : [])
})

test('yesterday’s load, brought the day before, keeps the second visit of that day: the first was for another one', () => {
  const dueAgo = (days: number) =>
    dayAgo(days, stop('Mill', 10, { JobID: 700, ScheduleDate: clock(`${8 - 24 * days}:00`) }))
  jobList.joblistAll = [3, 2, 1, 0].flatMap(dueAgo)
  jobList.joblistAll = pastStops(1)
  const stood = ['-40:00 -39:00', '-27:00 -26:50'].map((text) => text.split(' '))
  const visits = stood.map(([came, left]) => haltAt(10, came, left, dayDelta(DAY, -2)))
  setVisits(visits.map((visit) => ({ ...visit, place: 700 })))
  expect(jobList.joblistAll.findLast(({ JobID }) => JobID)?.ItemArrive).toBe(clock('-27:00'))
})

test.each([
  { works: "on yesterday's route", unfinishedDay: dayDelta(DAY, -1), again: true, left: ['Mill', 'Farm'] },
  { works: "on today's, without them", unfinishedDay: 0, again: false, left: ['Mill', 'Farm'] },
  { works: "on today's, with both", unfinishedDay: 0, again: true, left: ['Mill'] },
])('who had reached the mill yesterday, but not the farm, and works $works, still has $left', (given) => {
  const came = clock('-1:00')
  const port = stop('Port', 5, { ItemArrive: came, ItemDepart: came })
  const [mill, farm] = [stop('Mill', 10), stop('Farm', 30)]
  const yesterdays = dayAgo(1, port, { ...mill, ItemArrive: came }, farm)
  jobList.joblistAll = [...yesterdays, ...dayAgo(0, ...(given.again ? [mill, farm] : []))]
  jobList.unfinishedDay = given.unfinishedDay
  expect(leftOver().map(({ JobName }) => JobName)).toEqual(given.left)
})

test('the diagnostic trace tells an arrival and a departure once, also if the truck left later than it seemed', () => {
  deviceLogWishes.isLogOn = true
  const trace = vi.spyOn(console, 'debug').mockReturnValue()
  onTestFinished(() => trace.mockRestore())
  jobList.joblistAll = dayAgo(0, stop('Mill', 10))
  for (const left of ['-', '8:20', '8:30']) setVisits([haltAt(10, '8:00', left)])
  expect(trace.mock.calls.map(([line]) => line.split(' - ')[1])).toEqual([
    'setItemArrive: 1 = 2026-06-10 08:00:00',
    'setItemDepart: 1 = 2026-06-10 08:20:00',
  ])
})
