import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { ROAD_NAMES } from '../../../sim/truck/roads.ts'
import { setConfigID } from '../../config/settings.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { lockElog } from '../../elog/certification.ts'
import { readDay } from '../../elog/changeDay.ts'
import { noteLeftRadius } from '../../location/radius/leftRadius.ts'
import { setVisits } from '../../location/stops/routeDay.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { duty, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { LEFT_RADIUS, ON_DUTY } from '../../records/log/elogRow.ts'
import { jobList, joblist } from '../../records/route/jobList.ts'
import { replayDay } from './replay.ts'

test('a day keeps its stop times once it is certified, or when the track knows nothing of it', async () => {
  const { server, time, truck, driver } = await simulatedDay()
  const today = todayMidnight()
  await driver.goes(ON_DUTY)
  truck.crawl()
  await time.passes(6 * MINUTE)
  truck.brake()
  const visit = {
    ItemStart: today + HOUR,
    ItemArrive: today + HOUR,
    ItemDepart: today + 2 * HOUR,
    ItemEnd: today + 2 * HOUR,
  }
  const timesOf = () => jobList.joblistAll.slice(1, 2).map(({ ItemArrive }) => ItemArrive)
  const sent = () => server.holdings.received.routeTimes?.length
  const before = sent()

  for (const item of joblist()) Object.assign(item, { ...visit, routeDay: dayDelta(today, -1) })
  await replayDay(dayDelta(today, -1), { send: true })
  expect([timesOf(), sent()]).toEqual([[visit.ItemArrive], before])

  for (const item of jobList.joblistAll) item.routeDay = today
  await lockElog(today)
  await replayDay(today, { send: true })
  expect([timesOf(), sent()]).toEqual([[visit.ItemArrive], before])
})

test('who left the radius around his terminal has left it after a replay, too', async () => {
  const { driver, time, truck } = await simulatedDay()
  await driver.goes(ON_DUTY)
  truck.crawl()
  await time.passes(3 * MINUTE)
  setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
  Object.assign(carrier, { TerminalLat: 30, TerminalLon: -94 })
  await noteLeftRadius({ at: Date.now(), lat: 37, lon: -94, accuracyMeters: 6 })
  await replayDay(todayMidnight())
  await time.settled()
  expect((await readDay(todayMidnight())).some(({ status }) => status === LEFT_RADIUS)).toBe(true)
})

test('how far he was from the first stop, the track tells also of the time before his sign-in', async () => {
  const { driver, time, truck } = await simulatedDay({ edition: { construction: 1 } })
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(6 * MINUTE)
  const first = joblist()[1]
  const halt = {
    routeDay: todayMidnight(),
    place: 'elsewhere',
    by: 'track',
    left: 0,
    lat: 37,
    lon: -94,
  } as const
  setVisits([{ ...halt, came: Date.now() + MINUTE }])
  first.nauticalDistance = undefined
  await replayDay(todayMidnight())
  expect(first.nauticalDistance).toBeGreaterThan(0)
})

test('who rolls into a yard has arrived there, although his phone tells no position after the halt', async () => {
  const { driver, phone, server, time, truck } = await simulatedDay({ engineDevice: true })
  const { moveTo } = phone.position
  phone.position.moveTo = (fix) => {
    if (fix.speedMetersPerSecond! > 3) moveTo(fix)
  }
  truck.take(ROAD_NAMES[0])
  server.sends(ROAD_NAMES[0])
  await time.passes(2 * MINUTE)
  await driver.goes(ON_DUTY)
  truck.driveToNextStop()
  await time.passes(5 * MINUTE)
  await replayDay(todayMidnight())
  expect(duty.moveType).toBe(IN_YARD_MOVE)
})

test('a day whose stops the phone no longer holds adds no visits: the truck would stand at the last one ever since', async () => {
  const { driver, time, truck } = await simulatedDay()
  await driver.goes(ON_DUTY)
  truck.crawl()
  await time.passes(6 * MINUTE)
  truck.brake()
  await time.passes(6 * MINUTE)
  const today = todayMidnight()
  for (const item of jobList.joblistAll) item.routeDay = dayDelta(today, 1)
  jobList.visits = []
  await replayDay(today)
  expect(jobList.visits).toEqual([])
})
