import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { type RoadName, road } from '../../../sim/truck/roads.ts'
import { configNumber } from '../../config/settings.ts'
import { todayMidnight } from '../../core/clock.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { formatDate } from '../../core/dateTexts.ts'
import { distance } from '../../core/geometry.ts'
import { MINUTE, SECOND } from '../../core/units.ts'
import { readDay } from '../../elog/changeDay.ts'
import { BORDER_CROSSED, ON_DUTY, YARD_MOVE } from '../../records/log/elogRow.ts'
import { joblist } from '../../records/route/jobList.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { reprocessFullRoute } from './replay.ts'
import { timeList } from './timeList.ts'

const MISSOURI = 'Joplin to Saint Louis'
const ONTARIO = 'Toledo to London, over the border'

/** The driver goes on duty at 7. Some of the carrier's stops lie at these kilometres of the road. */
async function dayOnTheRoad(name: RoadName, stops: Record<string, number>) {
  const day = await simulatedDay()
  const { server, time, truck, driver } = day
  const way = road(name)
  truck.take(name)
  server.sends(name)
  for (const item of Object.values(server.holdings.routes).flat()) {
    if (!stops[item.JobName]) continue
    const { lat, lon } = way.at(stops[item.JobName])
    Object.assign(item, { JobLat: lat, JobLon: lon, Polygon: [] })
  }
  await getJobs(WHOLE_LIST)
  await driver.goes(ON_DUTY)

  /** He stands there for so many minutes. */
  async function drivesTo(km: number, minutes: number) {
    // It takes that long to brake.
    const { lat, lon } = way.at(km - 0.25)
    const left = () => distance(truck.state.spot.lat, truck.state.spot.lon, lat, lon, 'K')
    truck.drive()
    while (left() > 0.03) await time.passes(SECOND)
    truck.brake()
    await time.passes(minutes * MINUTE)
  }
  return { ...day, drivesTo }
}

const stayAt = (name: string) => {
  const { ItemArrive, ItemDepart } = joblist().find(({ JobName }) => JobName === name)!
  return [ItemArrive, ItemDepart].map((time) => time && formatDate(time, 9))
}

const rowsOf = async (...statuses: number[]) =>
  (await readDay(todayMidnight()))
    .filter(({ status }) => statuses.includes(status))
    .map(({ starttime, endtime }) => [starttime, endtime].map((time) => formatDate(time, 9)))

const [GROCER, YARD, LUMBER] = ['Ozark Grocers Distribution', 'Spring River Yard', 'Rolla Building Supply']

test('the live stop times and the replay of the same drive agree, and a yard switches the yard move', async () => {
  const day = await dayOnTheRoad(MISSOURI, { [GROCER]: 5, [YARD]: 12, [LUMBER]: 20 })
  const { drivesTo, server } = day
  await drivesTo(5, 1)
  await drivesTo(12, 9)
  await drivesTo(20, 4)
  expect([GROCER, YARD, LUMBER].map(stayAt)).toEqual([
    ['07:03', '07:05'],
    ['07:09', '07:18'],
    ['07:23', 0],
  ])
  expect(await rowsOf(YARD_MOVE)).toEqual([['07:09', '07:18']])
  const live = timeList(joblist())
  await reprocessFullRoute(todayMidnight(), { send: true })
  expect(timeList(joblist())).toEqual(live)
  expect(server.holdings.received.routeTimes.at(-1)).toMatchObject({ TIMELIST: live })
})

test('a border on the route is told once, and brings the rules of the other country', async () => {
  const { drivesTo } = await dayOnTheRoad(ONTARIO, {
    'Windsor border crossing': 5,
    'River Raisin Cannery': 60,
  })
  await drivesTo(5, 4)
  await drivesTo(12, 20)
  expect(stayAt('Windsor border crossing')).toEqual(['07:03', '07:08'])
  expect(await rowsOf(BORDER_CROSSED + 3)).toEqual([['07:03', '07:08']])
  expect([configNumber('RULE_COUNTRY'), configNumber('CYCLE')]).toEqual([CANADIAN_RULES, 3])
})
