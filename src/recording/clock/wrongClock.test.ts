import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { setLastTimestamp } from '../../config/signIn.ts'
import { dayDelta, todayMidnight } from '../../core/clock.ts'
import { SEND_CLOCKING_DAY } from '../../core/commands.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../../core/units.ts'
import { readDay } from '../../elog/changeDay.ts'
import { insertDuty } from '../../elog/insertDuty.ts'
import { isDutyRow, isViolationRow } from '../../elog/rows/dayRows.ts'
import { at, DAY } from '../../elog/testing/testLog.ts'
import { getViolations } from '../../hos/violations.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { routeData } from '../../records/work/routeData.ts'

const WEEK = 7 * DAY_UNIX

/** The driver is on duty since seven, and it is ten past. */
async function atWork() {
  const day = await simulatedDay({ from: '2026-06-10T07:00' })
  // The day clock's rows stay on the phone.
  day.server.suffer({ kind: 'down', command: SEND_CLOCKING_DAY })
  await day.driver.goes(ON_DUTY)
  await day.time.passes(10.5 * MINUTE)
  return { ...day, questions: () => day.phone.dialogs.open.map(({ title }) => title) }
}

const dutiesOf = async (day: number, lastDay: number) =>
  (await readDay(day, { lastDay })).filter(isDutyRow).map(({ uploaded: _, ...row }) => row)

test.each([
  { behind: 'a week', by: WEEK },
  { behind: 'three hours', by: 3 * HOUR },
])('a clock that is $behind behind costs no row, and no change its time', async ({ by }) => {
  const { driver, server, time, questions } = await atWork()
  // It would take the clocked days off the phone.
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
  expect(await db.read('SELECT clockin, clockout FROM clockdaylog')).toEqual([
    { clockin: at('7'), clockout: at('7:20') + MINUTE / 2 },
    { clockin: at('7:30') + MINUTE / 2, clockout: null },
  ])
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
  setLastTimestamp(Date.now() + ahead)
  await time.passes(0.6 * MINUTE)
  expect(await driver.log()).toBe(log)
})

test('a clock that was a week ahead takes its days back with it, on the driver’s word', async () => {
  const { driver, time } = await atWork()
  time.sleeps(WEEK)
  await driver.goes(DRIVING)
  await time.passes(5 * MINUTE)

  driver.answers('The clock is right')
  time.sleeps(-WEEK)
  await time.passes(2 * MINUTE)
  await driver.goes(OFF_DUTY)
  expect(await driver.log()).toBe('off 0-7, on 7-7:16, drive 7:16-7:17, off 7:17-7:18')
  expect(await dutiesOf(dayDelta(DAY, 1), dayDelta(DAY, 8))).toEqual([])
  expect([eldSummaryObj.days[0].RouteDay, routeData.RouteDate]).toEqual([todayMidnight(), todayMidnight()])
  expect(await db.read("SELECT msg FROM eventlog WHERE msg LIKE '%clock%'")).toHaveLength(1)
})

test('a clock that is a day behind costs no violation, and gives no hours back', async () => {
  const { time } = await simulatedDay({ from: '2026-06-10T13:00' })
  await insertDuty({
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
  expect(await judged()).toEqual(before)
})
