import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { storeSettings } from '../../config/settings.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, dayLength, todayMidnight } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { readDay } from '../../elog/changeDay.ts'
import { isDutyRow } from '../../elog/rows/dayRows.ts'
import { checkDayTotals } from '../../elog/rows/dayTotals.ts'
import { textOf } from '../../elog/testing/testLog.ts'
import { getELDSummary } from '../../papers/summaries/daySummaries.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { eldSummaryObj, summaryOf } from '../../records/log/eldSummaryObj.ts'
import { DRIVING, type Duty, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import { routeData } from '../../records/route/routeData.ts'
import { checkDay, dayBegan, processMidnightAndReset } from './midnight.ts'

const { every } = ownTimers()

async function begin(from: string) {
  const day = await simulatedDay({ from })
  // The hours rules have tests of their own.
  eLogData.currentLogDate = 0
  await getELDSummary()
  await processMidnightAndReset()
  every('day check', 30 * SECOND, checkDay)
  return day
}

const DUTIES: Duty[] = [ON_DUTY, DRIVING, OFF_DUTY, SLEEPER, DRIVING, ON_DUTY, OFF_DUTY]

const lastDays = (count: number) =>
  Array.from({ length: count }, (_, back) => dayDelta(todayMidnight(), -back))
const summarised = () => eldSummaryObj.days.map(({ RouteDay }) => RouteDay)

test.each(['2026-03-05T07:00', '2026-10-29T07:00'])(
  'a week from %s on, over a change of the clock, leaves full log days',
  async (from) => {
    const { driver, time } = await begin(from)
    const firstDay = todayMidnight()
    for (const [index, duty] of DUTIES.entries()) {
      await driver.goes(duty)
      await time.passes(10 * MINUTE)
      // The phone is awake at every second midnight only.
      const midnight = dayDelta(firstDay, index + 1)
      if (index % 2 === 0) time.sleeps(midnight - 5 * MINUTE - Date.now())
      await time.passes(10 * MINUTE)
      time.sleeps(midnight + 7 * HOUR - Date.now())
      await time.passes(2 * MINUTE)
    }
    const { dayTotals } = await checkDayTotals(firstDay)
    const days = lastDays(8).slice(1).reverse()
    expect([...dayTotals]).toEqual(days.map((day) => [day, dayLength(day)]))
    expect(summarised()).toEqual(lastDays(15))
  },
)

test.each([
  { what: 'is awake at midnight', sleep: 0 },
  { what: 'sleeps over midnight', sleep: 8 * HOUR },
  { what: 'is off for a long weekend', sleep: 80 * HOUR },
  { what: 'hears of the new day from the server first', sleep: 8 * HOUR, hears: getELDSummary },
])('a phone that $what begins the new day once, with the odometer of the last', async ({ sleep, hears }) => {
  const { time } = await begin('2026-06-12T23:59:30')
  setOdometers({ routeODStart: 412_100, routeODEnd: 412_350 })
  const ended = todayMidnight()
  const begun: number[] = []
  dayBegan.on(({ day }) => begun.push(day))

  time.sleeps(sleep)
  await hears?.()
  await time.passes(2 * MINUTE)
  expect(begun).toEqual([todayMidnight()])
  expect(summarised()).toEqual(lastDays(15))
  expect(routeData).toMatchObject({ RouteDate: todayMidnight(), routeODStart: 412_350 })
  expect(summaryOf(ended)?.RouteODEnd).toBe(412_350)
})

test.each([
  { lets: 'still lets him edit driving', ALLOW_DRIVE_UPDATE: 1, carried: 412_350 },
  { lets: 'has moved to an ELD', ALLOW_DRIVE_UPDATE: 0, carried: 0 },
])(
  'when his carrier $lets, the odometer that he has entered is carried over midnight as $carried',
  async (his) => {
    const { time } = await begin('2026-06-12T23:50')
    await storeSettings({ ALLOW_DRIVE_UPDATE: his.ALLOW_DRIVE_UPDATE })
    const entered = { StartOdometerAOBRD: 412_100, EndOdometerAOBRD: 412_350 }
    Object.assign(eldSummaryObj.days[0], entered)
    Object.assign(routeData, { startOdometerAOBRD: 412_100, endOdometerAOBRD: 412_350 })
    time.sleeps(HOUR)
    await time.passes(MINUTE)
    const { startOdometerAOBRD, endOdometerAOBRD } = routeData
    const [{ StartOdometerAOBRD, EndOdometerAOBRD }] = eldSummaryObj.days
    const ofToday = [startOdometerAOBRD, endOdometerAOBRD, StartOdometerAOBRD, EndOdometerAOBRD]
    expect(new Set(ofToday.map(Number))).toEqual(new Set([his.carried]))
  },
)

test('driving over midnight is cut there and goes on in the new day', async () => {
  const { driver, time, truck } = await begin('2026-06-12T23:30')
  truck.crawl()
  await driver.goes(DRIVING)
  await time.passes(HOUR)
  const [today, yesterday] = lastDays(2)
  expect(textOf(await readDay(yesterday), yesterday)).toBe('off 0-23:30, drive 23:30-24')
  expect(textOf(await readDay(today), today)).toBe('drive 0-0:31')
})

test('a phone that slept through a weekend while it drove leaves each day full', async () => {
  const { driver, time } = await begin('2026-06-12T18:00')
  await driver.goes(DRIVING)
  time.sleeps(62 * HOUR)
  await time.passes(2 * MINUTE)
  const told = await Promise.all(lastDays(4).map(async (day) => textOf(await readDay(day), day)))
  expect(told.reverse()).toEqual([
    'off 0-18, drive 18-18:01, off 18:01-24',
    'off 0-24',
    'off 0-24',
    'off 0-8:03',
  ])
})

test('a clock that lags behind the last position begins no day', async () => {
  const { time, server } = await begin('2026-06-12T08:00')
  const before = summarised()
  // The simulated carrier's clock would lag with the phone's.
  server.goesAway()
  time.is('2026-06-15T08:00')
  setLastPosition({ at: Date.now() })
  time.is('2026-06-13T08:00')
  await time.passes(MINUTE)
  expect(summarised()).toEqual(before)

  server.comesBack()
  time.is('2026-06-15T08:05')
  await time.passes(MINUTE)
  expect(summarised()).toEqual(lastDays(15))
})

test('the time without a position counts anew each day', async () => {
  const { time } = await begin('2026-06-12T08:00')
  await time.passes(MINUTE)
  positionLoss.locationErrorOdometerCumulativeTime = 40 * MINUTE
  await time.passes(HOUR)
  expect(positionLoss.locationErrorOdometerCumulativeTime).toBe(40 * MINUTE)
  time.sleeps(16 * HOUR)
  await time.passes(MINUTE)
  expect(positionLoss.locationErrorOdometerCumulativeTime).toBe(0)
})

test('a rest that follows seconds of driving lasts through a night in which the phone sleeps', async () => {
  const { driver, time } = await begin('2026-06-10T20:00')
  const day = todayMidnight()
  await driver.goes(DRIVING)
  await time.passes(20 * SECOND)
  await driver.goes(SLEEPER)
  time.sleeps(10 * HOUR)
  await time.passes(2 * MINUTE)
  expect(textOf((await readDay(day)).filter(isDutyRow), day)).toBe('off 0-20, drive 20-20:01, sleep 20:01-24')
})
