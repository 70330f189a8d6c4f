import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { codeOf } from '../../config/facts/dutySince.ts'
import { setConfigID } from '../../config/settings.ts'
import { SEND_CLOCKING_DAY } from '../../core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { dayDelta, roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { readDay } from '../../elog/changeDay.ts'
import { layDutyOver } from '../../elog/layDutyOver.ts'
import { saidAt } from '../../elog/rows/claim.ts'
import { isDutyRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import { at, DAY, textOf } from '../../elog/testing/testLog.ts'
import { getViolations } from '../../hos/violations.ts'
import { duty } from '../../records/log/duty.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { BY_DRIVER, DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { forgetToday } from '../day/todayReady.ts'
import { vouchForClock } from './trustedClock.ts'

const WEEK = 7 * DAY_UNIX

/** The driver is on duty since seven, and it is ten past. */
async function atWork() {
  const day = await simulatedDay({ from: '2026-06-10T07:00' })
  // The day clock's rows stay on the phone.
  day.server.suffer({ kind: 'down', command: SEND_CLOCKING_DAY })
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10.5 * MINUTE)
  let aheadBy = 0
  day.phone.http.timeAt = async () => Date.now() - aheadBy
  return {
    ...day,
    questions: () => day.phone.dialogs.open.map(({ title }) => title),
    /** The phone's clock, not the carrier's. */
    clockLeaps(ms: number): void {
      aheadBy += ms
      day.time.sleeps(ms)
    },
  }
}

const dutiesOf = async (day: number, lastDay: number) =>
  (await readDay(day, { lastDay })).filter(isDutyRow).map(({ uploaded: _, ...row }) => row)

test.each([
  { behind: 'a week', by: WEEK },
  { behind: 'three hours', by: 3 * HOUR },
])('a clock that is $behind behind costs no row, and no change its time', async ({ by }) => {
  const { driver, server, time, questions, truck } = await atWork()
  truck.crawl()
  // The server would take the clocked days off the phone.
  server.goesAway()
  const twoWeeks = () => dutiesOf(dayDelta(DAY, -14), DAY)
  const before = await twoWeeks()

  time.sleeps(-by)
  for (const duty of [OFF_DUTY, DRIVING] as const) {
    await time.passes(10 * MINUTE)
    expect(await driver.goes(duty)).toBe('no time')
  }
  await time.passes(20 * MINUTE)
  expect(await twoWeeks()).toEqual(before)
  expect(questions()).toEqual(['WRONG DATE OR TIME'])

  time.sleeps(by)
  await time.passes(2 * MINUTE)
  expect(await driver.log()).toBe('off 0-7, on 7-7:20, off 7:20-7:30, drive 7:30-7:53')
  expect((await readDay(DAY)).filter(isDutyRow).slice(-2).map(saidAt)).toEqual([at('7:20'), at('7:30')])
  expect(await db.read('SELECT clockin, clockout FROM clockdaylog')).toEqual([
    { clockin: at('7'), clockout: at('7:20') + MINUTE / 2 },
    { clockin: at('7:30') + MINUTE / 2, clockout: null },
  ])
})

test('a duty that goes on under a clock that is behind was said when the driver chose it', async () => {
  const { driver, time } = await atWork()
  // Two of the driver's own entries stay two rows, if they were said at different times.
  await driver.goes(OFF_DUTY)
  await time.passes(5 * MINUTE)
  await driver.goes(ON_DUTY, { eventStatus: BY_DRIVER })
  await time.passes(5 * MINUTE)
  time.sleeps(-WEEK)
  await time.passes(6 * MINUTE)
  time.sleeps(WEEK)
  await time.passes(2 * MINUTE)
  const saidSince = (await readDay(DAY)).filter(isDutyRow).map((row) => [textOf([row]), saidAt(row)])
  expect(saidSince.slice(3)).toEqual([['on* 7:15-7:29', at('7:15')]])
})

test('whoever signs in on a phone whose clock had run ahead does what his log says, not what the sign-in told', async () => {
  const { driver, time } = await atWork()
  time.sleeps(DAY_UNIX)
  duty.currentDuty = ON_DUTY
  setConfigID('CURRENT_DUTY_SINCE', codeOf('taken over'))
  setConfigID('NEWEST_LOG_MINUTE', Date.now() + DAY_UNIX)
  forgetToday()
  await time.passes(MINUTE)
  await vouchForClock(roundLastMin(Date.now()))
  await time.passes(2 * MINUTE)
  expect(await driver.log()).toMatch(/^off 0-/)
})

test('what he says under a clock that runs ahead counts no more than what he says an hour later', async () => {
  const { driver, time, clockLeaps } = await atWork()
  clockLeaps(3 * HOUR)
  await driver.goes(OFF_DUTY)
  await time.passes(5 * MINUTE)
  driver.answers('The clock is right')
  clockLeaps(-3 * HOUR)
  await time.passes(2 * MINUTE)
  const last = (await readDay(DAY)).findLast(isDutyRow)!
  expect(last.status).toBe(OFF_DUTY)
  expect(saidAt(last)).toBeLessThanOrEqual(Date.now())
})

test('a clock that is set back a few minutes is waited for without a word', async () => {
  const { driver, time, questions } = await atWork()
  time.sleeps(-3 * MINUTE)
  await driver.goes(OFF_DUTY)
  await time.passes(5 * MINUTE)
  expect([await driver.log(), questions()]).toEqual(['off 0-7, on 7-7:10, off 7:10-7:13', []])
})

test.each([
  { ahead: 2 * MINUTE, log: 'off 0-7, on 7-7:12' },
  { ahead: HOUR, log: 'off 0-7, on 7-7:11' },
])('when the satellites are $ahead ms ahead of the clock, the log is $log', async ({ ahead, log }) => {
  const { driver, time } = await atWork()
  setLastPosition({ at: Date.now() + ahead })
  await time.passes(0.6 * MINUTE)
  expect(await driver.log()).toBe(log)
})

test('who says that his clock was a week ahead keeps no duty of that week, but its driving', async () => {
  const { driver, time, clockLeaps } = await atWork()
  clockLeaps(WEEK)
  await driver.goes(DRIVING)
  await time.passes(5 * MINUTE)

  driver.answers('The clock is right')
  clockLeaps(-WEEK)
  await time.passes(2 * MINUTE)
  await driver.goes(OFF_DUTY)
  expect(await driver.log()).toBe('off 0-7, on 7-7:11, off 7:11-7:16, drive 7:16-7:17, off 7:17-7:18')
  const weekAhead = dayDelta(DAY, 7)
  const daysAhead = await readDay(dayDelta(DAY, 1), { lastDay: weekAhead })
  expect(textOf(daysAhead.filter(isDutyRow), weekAhead)).toBe('drive 7:10-7:16')
  expect([eldSummaryObj.days[0].RouteDay, routeData.RouteDate]).toEqual([todayMidnight(), todayMidnight()])
  expect(await db.read("SELECT msg FROM eventlog WHERE msg LIKE '%clock%'")).toHaveLength(1)
})

test.each([
  { by: 4 * HOUR, carrier: 'has another time' },
  { by: WEEK, carrier: 'has another time' },
  { by: 4 * HOUR, carrier: 'can’t be asked' },
])(
  'who takes a clock that is $by ms behind for right loses nothing when his carrier $carrier',
  async ({ by, carrier }) => {
    const { driver, phone, time, questions, clockLeaps } = await atWork()
    await time.passes(4 * HOUR)
    await driver.goes(OFF_DUTY)
    // The name of its town follows.
    await time.passes(MINUTE / 6)
    const twoWeeks = () => dutiesOf(dayDelta(DAY, -14), DAY)
    const before = await twoWeeks()

    if (carrier === 'can’t be asked') phone.http.timeAt = async () => undefined
    driver.answers('The clock is right')
    clockLeaps(-by)
    await time.passes(90 * MINUTE)
    expect([await twoWeeks(), questions()]).toEqual([before, ['WRONG DATE OR TIME']])
    clockLeaps(by)
    await time.passes(2 * MINUTE)
    expect(await driver.log()).toMatch(/on 7-11:10, off 11:10-12:43$/)
  },
)

test('a clock that is a day behind costs no violation, and gives no hours back', async () => {
  const { time } = await simulatedDay({ from: '2026-06-10T13:00' })
  await layDutyOver({
    status: DRIVING,
    starttime: at('0:30'),
    endtime: at('12:30'),
    city: 'Joplin',
    state: 'MO',
  })
  await time.passes(6 * MINUTE)
  const judged = async () => ({
    rows: (await readDay(dayDelta(DAY, -14), { lastDay: DAY })).map(({ uploaded: _, ...row }) => row),
    driving: hoursLeft.us.driveHoursRemaining,
  })
  const before = await judged()
  expect(before.rows.filter(isViolationRow)).not.toEqual([])

  time.sleeps(-DAY_UNIX)
  await time.passes(6 * MINUTE)
  await getViolations(todayMidnight())
  expect(await judged()).toEqual({ ...before, driving: undefined })
})
