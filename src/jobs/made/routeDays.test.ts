/*
 * Checks how the phone fills in what the carrier hasn't planned: missing route days, yesterday's
 * sources, and a reporting place for empty short-haul days. All tests but the last start from a
 * hand-made route that lateList and setRouteDays put into the shared jobList, then read that list,
 * or the changes waiting for the carrier, once the tested call is done. The last one lets a
 * simulated carrier and phone run against each other and compares what both hold. The edition
 * flags and jobList are module-wide, so both must be set before the tested call reads them.
 */
import { expect, test } from 'vitest'
import { PLACES } from '../../../sim/carrier/places.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { office } from '../../../sim/office.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { instantOf, setHomeTimeZone, todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { layDutyOver } from '../../elog/layDutyOver.ts'
import { hearOf } from '../../location/stops/routeDay.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { type Duty, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { AG_SOURCE, getTodayList, jobList, type RouteItem, sourcesOf } from '../../records/route/jobList.ts'
import { setRouteDays } from '../route/dayLists.ts'
import { emptyRouteDay, routeItem } from '../route/routeItem.ts'
import { waitingRouteChanges } from './changes/routeChanges.ts'
import { createMissingReportingLocations } from './reportingLocations.ts'
import { completeRoute } from './routeDays.ts'
import { changeStops } from './stops.ts'

setHomeTimeZone(-6, false)

const june = (day: number, hour = 0, minute = 0) => instantOf({ year: 2026, month: 6, day, hour, minute })

const source = (JobName: string, JobID: number, due: number): RouteItem =>
  routeItem({ JobName, JobID, RouteDetailID: JobID, ScheduleDate: due, JobLocationBased: AG_SOURCE })

/** On June 10; the carrier's last route day is the 7th. */
async function lateList(edition: Partial<EditionFlags>, ...stops: RouteItem[]) {
  const day = await office()
  Object.assign(build, buildOf(edition))
  const [start, end] = emptyRouteDay(june(7), [0, 23], 4707)
  setRouteDays([start, ...stops, end])
  return day
}

const daysOf = (items: RouteItem[]) =>
  items.map((item) => `${formatDate(item.ScheduleDate, 'MM-DD-YYYY HH:mm')} ${item.JobName}`)
const waiting = async () =>
  (await waitingRouteChanges()).map(
    ({ jobid, stoptime }) => `${formatDate(stoptime, 'MM-DD-YYYY HH:mm')} ${jobid}`,
  )

// Each day takes its sources from the day before, which the same loop has just filled, so one farm
// on the 7th reaches the 10th in three steps. The two calls start together but run in turn: the
// second finds the days and their farms in place and queues nothing more.
test('whoever misses the days up to today, each is made once, with the sources of the day before', async () => {
  await lateList({ agriculture: 1 }, source('Farm', 70, june(7, 9, 30)))
  await Promise.all([completeRoute(), completeRoute()])
  // The first three items are the carrier's own day: start, farm and end.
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

// Today is looked at even though its route is already there: the day after the last one would be
// the 11th, and the loop starts at the earlier of that day and today. Sources are then taken over
// only if today has none and the driver hasn't settled it.
test.each([
  { when: 'has none', settles: () => undefined, names: ['Farm'] },
  {
    when: 'has its own',
    settles: () => setRouteDays([...jobList.joblistAll, source('Mill', 71, june(10, 9))]),
    names: ['Mill'],
  },
  {
    when: 'is settled by the driver',
    settles: () => {
      jobList.enterCommodityList = Date.now()
    },
    names: [],
  },
])(
  "a day that the carrier has sent goes on with yesterday's sources when it $when",
  async ({ settles, names }) => {
    await lateList({ agriculture: 1 }, source('Farm', 70, june(9, 9)))
    setRouteDays([...jobList.joblistAll, ...emptyRouteDay(june(10), [0, 23], 4710)])
    settles()
    // The second run must neither add the farm again nor take it off.
    for (const _ of [1, 2]) await completeRoute()
    expect(sourcesOf(june(10)).map(({ JobName }) => JobName)).toEqual(names)
  },
)

// The loop starts no earlier than two weeks ago, so about 15 days of two items each join the two
// that are held, some 32 in all. Counting from June 2026 would make more than four years of days.
test('a clock that ran far ahead makes no days for years', async () => {
  const { time } = await lateList({ agriculture: 1 })
  time.is('2031-01-05T09:00')
  await completeRoute()
  expect(jobList.joblistAll.length).toBeLessThan(40)
})

const LEFT = { ItemDepart: june(9, 22), ItemEnd: june(9, 22) }

// The expected days are the same in all four cases: neither the visit nor the duty at midnight may
// change which days are held, or that the 10th counts as today.
test.each<{ at: string; times?: Partial<RouteItem>; status: Duty }>([
  { at: 'has left his last stop', times: LEFT, status: ON_DUTY },
  { at: 'still stands at his last stop', status: OFF_DUTY },
  { at: 'is on his way to his last stop', times: { ItemArrive: 0 }, status: ON_DUTY },
  { at: 'has gone home before it', times: { ItemArrive: 0 }, status: OFF_DUTY },
])(
  'without a category, who $at at midnight has yesterday’s route, today’s, and what was planned ahead',
  async ({ times: known, status }) => {
    await lateList({})
    await layDutyOver({ status, starttime: june(9, 20), endtime: june(10), city: 'Joplin', state: 'MO' })
    // The case's own times come last and replace these, so an ItemArrive of 0 turns the visit into
    // one that hasn't begun.
    const times = { ItemStart: june(9, 20), ItemArrive: june(9, 21), ...known }
    const [start, end] = emptyRouteDay(june(9), [0, 23], 4709)
    const tomorrow = emptyRouteDay(june(11), [0, 23], 4711)
    const mill = { ...source('Mill', 70, june(9, 9)), routeDay: june(9), ...times }
    hearOf([mill])
    // The 10th is left out on purpose: completeRoute has to put an empty day between yesterday's
    // stops and the route planned ahead.
    setRouteDays([start, mill, end, ...tomorrow])
    await completeRoute()
    expect([...new Set(jobList.joblistAll.map(({ routeDay }) => formatDate(routeDay, 'MM/DD')))]).toEqual([
      '06/09',
      '06/10',
      '06/11',
    ])
    expect(getTodayList()).toMatchObject({ routeDay: june(10), weekDayToday: '(TODAY)' })
  },
)

// The place is that of the latest stop, due eight hours after the route's start: 4:00 gives 12:00,
// and 6:00 gives 14:00. The 7th gets nothing, as its start is followed by the yard and not by the
// end of the route.
test('a short-haul driver reports from his usual place on a day without a stop', async () => {
  await lateList({ shortHaulDriver: 1 }, source('Yard', 70, june(7, 5, 30)))
  setRouteDays([
    ...jobList.joblistAll,
    ...emptyRouteDay(june(8), [4, 21]),
    ...emptyRouteDay(june(9), [6, 18]),
  ])
  await createMissingReportingLocations()
  expect(await waiting()).toEqual(['06-08-2026 12:00 70', '06-09-2026 14:00 70'])
})

test("yesterday's sources go when the office plans today's, and what the driver has added stays", async () => {
  const { server, time } = await simulatedDay({ edition: { agriculture: 1 } })
  // What the phone and the carrier hold for today, in this order. Today is worked out at each
  // call, so the same function tells of the new day once midnight has passed.
  const names = () => {
    const atCarrier = server.holdings.routes[dale.id].filter(({ routeDay }) => routeDay === todayMidnight())
    const stops = [sourcesOf(todayMidnight()), atCarrier.filter(({ JobID }) => JobID !== 0)]
    return stops.map((list) => list.map(({ JobName }) => JobName).toSorted())
  }
  const dale = server.driver('Dale')
  const [yesterdays] = names()
  server.holdings.isRegular = false
  time.sleeps(17 * HOUR - MINUTE)
  await time.passes(5 * MINUTE)
  expect(names()).toEqual([yesterdays, yesterdays])

  const yard = referenceLists.activejobs.find(({ JobID }) => JobID === PLACES.yard.JobID)!
  // Only stops that the app adds by itself are noted as carried on, so this one isn't taken for a
  // needless source later. Its upload starts after five seconds, and the minute that follows lets
  // it finish: while changes wait, no source is dropped.
  await changeStops(todayMidnight(), { added: [{ place: yard }] })
  await time.passes(MINUTE)
  server.plans(dale, todayMidnight(), [{ place: PLACES.hayBarn, due: '09:00' }])
  await time.passes(3 * MINUTE)
  // Written in sorted order, because names() sorts its lists and this one is compared as it
  // stands.
  const planned = [PLACES.yard.JobName, PLACES.hayBarn.JobName]
  expect(names()).toEqual([planned, planned])
})
