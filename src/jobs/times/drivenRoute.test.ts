/*
 * Drives a simulated truck past the carrier's stops and checks what the app makes of it: stop
 * times, log rows, odometer, border rules and exemptions. `dayOnTheRoad` prepares the day and
 * hands out `drivesTo`, which moves truck and clock together; `stayAt` and `rowsOf` then read the
 * results as clock times. Each expected time builds on the start at 7, the distances and the
 * minutes stood before it, so changing one leg shifts all that follow.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { RouteItem } from '../../../sim/carrier/route/routeDays.ts'
import { simulatedDay } from '../../../sim/day.ts'
import { type RoadName, road } from '../../../sim/truck/roads.ts'
import { db } from '../../config/db.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { distance } from '../../core/geometry.ts'
import { KM_CONV, MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isOutsideShortHaul100Exemption } from '../../hos/exemptions/exemptions.ts'
import { agExemptRanges, getViolations } from '../../hos/violations.ts'
import { exemptionText } from '../../manifest/sources/agExemptText.ts'
import { BORDER_CROSSED, LEFT_RADIUS, ON_DUTY, YARD_MOVE } from '../../records/log/elogRow.ts'
import { joblist } from '../../records/route/jobList.ts'
import { routeData } from '../../records/route/routeData.ts'
import { getJobs, WHOLE_LIST } from '../sync/getJobs.ts'
import { timeLine } from './carriersTimes.ts'
import { replayDay } from './replay.ts'

const MISSOURI = 'Joplin to Saint Louis'
const ONTARIO = 'Toledo to London, over the border'

/** So far along the road. */
function at(km: number, name: RoadName = MISSOURI) {
  // The empty `Polygon` overwrites a fence that the carrier's stop may have, which would still lie
  // at the old place.
  const { lat: JobLat, lon: JobLon } = road(name).at(km)
  return { JobLat, JobLon, Polygon: [] }
}

/** The driver goes on duty at 7, with these of the carrier's stops in other places. */
async function dayOnTheRoad(
  stops: Record<string, Partial<RouteItem>>,
  { name = MISSOURI as RoadName, edition = {} } = {},
) {
  const day = await simulatedDay({ edition })
  const { server, time, truck, driver } = day
  // One name picks both the truck's road and the carrier's stops, so the two belong together.
  truck.take(name)
  server.sends(name)
  // The stops must move before `getJobs` fetches them. One that `stops` doesn't name stays where
  // it is, as `Object.assign` skips undefined.
  for (const item of Object.values(server.holdings.routes).flat()) Object.assign(item, stops[item.JobName])
  await getJobs(WHOLE_LIST)
  await driver.goes(ON_DUTY)

  /** He stands there for so many minutes. */
  async function drivesTo(km: number, minutes: number) {
    // It takes that long to brake.
    const { lat, lon } = road(name).at(km - 0.25)
    const left = () => distance(truck.state.spot.lat, truck.state.spot.lon, lat, lon, 'K')
    truck.drive()
    // The target must lie ahead of the truck. The window is 60 m wide, 30 m on either side of the
    // point, and the truck is looked at once a second: above 60 m/s it could jump over the window,
    // and the loop would go on.
    while (left() > 0.03) await time.passes(SECOND)
    truck.brake()
    // The minutes count from the start of braking, not from the standstill.
    await time.passes(minutes * MINUTE)
  }
  return { ...day, drivesTo }
}

/**
 * A time of 0 stays 0 instead of becoming a clock time: ['07:23', 0] means that he has arrived and
 * not left.
 */
const stayAt = (name: string) => {
  const { ItemArrive, ItemDepart } = joblist().find(({ JobName }) => JobName === name)!
  return [ItemArrive, ItemDepart].map((time) => time && formatDate(time, 'HH:mm'))
}

const rowsOf = async (...statuses: number[]) =>
  (await readDay(todayMidnight()))
    .filter(({ status }) => statuses.includes(status))
    .map(({ starttime, endtime }) => [starttime, endtime].map((time) => formatDate(time, 'HH:mm')))

/**
 * These must equal the carrier's job names letter for letter, since `dayOnTheRoad` and `stayAt`
 * find the stops by them.
 */
const [GROCER, YARD, LUMBER] = [
  'Ozark Grocers Distribution',
  'Spring River Cross-Dock',
  'Rolla Building Supply',
]

test('the live stop times and the replay of the same drive agree, and a yard switches the yard move', async () => {
  const day = await dayOnTheRoad({ [GROCER]: at(5), [YARD]: at(12), [LUMBER]: at(20) })
  const { drivesTo, server } = day
  await drivesTo(5, 1)
  await drivesTo(12, 9)
  await drivesTo(20, 4)
  // He stands for 1 minute at the first stop and 9 at the second, 07:09 to 07:18. At the third he
  // is still standing, so it has no departure.
  expect([GROCER, YARD, LUMBER].map(stayAt)).toEqual([
    ['07:03', '07:04'],
    ['07:09', '07:18'],
    ['07:23', 0],
  ])
  expect(await rowsOf(YARD_MOVE)).toEqual([['07:09', '07:18']])
  // Taken before the replay works out the times anew. The replay must arrive at the same lines,
  // and the last ones sent to the carrier must equal them too.
  const live = joblist().map(timeLine)
  await replayDay(todayMidnight(), { send: true })
  expect(joblist().map(timeLine)).toEqual(live)
  expect(server.holdings.received.routeTimes.at(-1)).toMatchObject({ TIMELIST: live })
})

test('without a device, who shunts in the yard moves the truck’s odometer there', async () => {
  const { drivesTo, truck, time } = await dayOnTheRoad({ [YARD]: at(12) })
  await drivesTo(12, 9)
  const [had, stood] = [routeData.routeODEnd!, truck.state.odometerKm]
  for (const _ of Array(20)) {
    truck.driveAt(12)
    await time.passes(MINUTE)
    truck.brake()
    await time.passes(2 * MINUTE)
    // Turning after each leg keeps the truck shunting to and fro instead of driving out of the
    // yard.
    truck.turn()
  }
  // `routeODEnd` counts miles and the truck kilometres, hence the division: 4 km of shunting must
  // add about 2.5 miles. A difference of less than a mile is allowed.
  expect(Math.abs(had + (truck.state.odometerKm - stood) / KM_CONV - routeData.routeODEnd!)).toBeLessThan(1)
})

test('a border on the route is told once, and brings the rules of the other country', async () => {
  const stops = { 'Windsor border crossing': at(5, ONTARIO), 'River Raisin Cannery': at(60, ONTARIO) }
  const { drivesTo } = await dayOnTheRoad(stops, { name: ONTARIO })
  await drivesTo(5, 4)
  await drivesTo(12, 20)
  expect(stayAt('Windsor border crossing')).toEqual(['07:03', '07:07'])
  // One row for the whole stay, even though the truck stood there for minutes and then drove on.
  expect(await rowsOf(BORDER_CROSSED + 3)).toEqual([['07:03', '07:07']])
  expect([configNumber('RULE_COUNTRY'), configNumber('CYCLE')]).toEqual([CANADIAN_RULES, 3])
})

test('whenever the app ends, a border in the log has brought its rules', async () => {
  const stops = { 'Windsor border crossing': at(5, ONTARIO), 'River Raisin Cannery': at(60, ONTARIO) }
  const { drivesTo } = await dayOnTheRoad(stops, { name: ONTARIO })
  const { transact } = db
  const rules: unknown[] = []
  const store = vi.spyOn(db, 'transact').mockImplementation(async (statements) => {
    const stored = await transact(statements)
    // Looks at the stored setting right after the transaction that writes the border row. If the
    // rules came only with a later one, an app that ended in between would keep a border without
    // its rules, and `rules[0]` would show the old country.
    if (statements.some(({ values }) => values?.includes(BORDER_CROSSED + 3)))
      rules.push(...(await db.read("SELECT value FROM settings WHERE cfgid = 'RULE_COUNTRY'")))
    return stored
  })
  // Runs after a failed expectation as well, so that later tests get the real `transact` back.
  onTestFinished(() => store.mockRestore())
  await drivesTo(5, 4)
  await drivesTo(12, 2)
  expect(rules[0]).toEqual({ value: String(CANADIAN_RULES) })
})

test('a farm driver is exempt until he leaves a source that is none for another', async () => {
  const [CATTLE, HAY, STOCKYARD] = [
    'Center Creek Feeder Cattle',
    'Webster County Hay',
    'Phelps County Stockyard',
  ]
  const stops = { [CATTLE]: at(5), [HAY]: at(12), [STOCKYARD]: { ...at(60), WorkName: '0' } }
  const { drivesTo, driver } = await dayOnTheRoad(stops, { edition: { agriculture: 1 } })
  await drivesTo(5, 5)
  expect(exemptionText()).toBe('Agriculture Exemption - 150 Air Miles')
  await drivesTo(12, 5)
  // No stop was placed at 20 km, so he goes on duty away from both sources.
  await drivesTo(20, 5)
  await driver.goes(ON_DUTY)
  expect(exemptionText()).toBe('No Agriculture Exemption - 0 Air Miles')

  await getViolations(todayMidnight())
  const ranges = agExemptRanges.ranges.map(({ name, endExempt }) => [name, formatDate(endExempt, 'HH:mm')])
  // He leaves the hay at 07:18 and the exemption ends at 07:21, on the road to kilometre 20. The
  // range bears the name of the first source, not of the one he left last.
  expect([stayAt(HAY), ranges]).toEqual([['07:13', '07:18'], [[CATTLE, '07:21']]])
})

test('a short-haul driver who leaves the radius around his first stop has left it for the day', async () => {
  const { JobLat, JobLon } = at(0)
  // Puts the first stop 170 miles west of the road's start. A degree of longitude shrinks with the
  // cosine of the latitude: near 37 degrees it is about 55 miles, which makes some 3.1 degrees.
  const west = 170 / (69.09 * Math.cos((JobLat / 180) * Math.PI))
  const stops = { 'Spring River Yard': { JobLat, JobLon: JobLon - west } }
  const { drivesTo } = await dayOnTheRoad(stops, { edition: { waste: 1 } })
  setConfigID('SHORT_HAUL_100_EXCEPTION', 1)
  await drivesTo(2, 1)
  // 170 miles are about 147.7 air miles. Two kilometres further east make it 149, just inside the
  // 150; ten kilometres make it 153, outside.
  expect(isOutsideShortHaul100Exemption()).toMatchObject({ isOutside: false, airMiles: 149 })
  await drivesTo(10, 10)
  expect(isOutsideShortHaul100Exemption()).toMatchObject({ isOutside: true, airMiles: 153 })
  // Leaving is a moment in the log, so the row starts and ends in the same minute.
  expect(await rowsOf(LEFT_RADIUS)).toEqual([['07:04', '07:04']])
})
