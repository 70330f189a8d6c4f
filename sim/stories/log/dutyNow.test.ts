// Whatever comes in between, the screen, the log and the carrier tell the same of what a driver does.
import { expect, test } from 'vitest'
import { configNumber } from '../../../src/config/settings.ts'
import { KM_CONV, MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { todayMidnight } from '../../../src/core/time/clock.ts'
import { selectMoveType } from '../../../src/editor/moves/selectMoveType.ts'
import { lockElog } from '../../../src/elog/certification.ts'
import { readDay } from '../../../src/elog/changeDay.ts'
import { become } from '../../../src/recording/dutyChange.ts'
import { chooseCurrentDuty, saveCurrentDuty } from '../../../src/recording/popup/dutyPopup.ts'
import { duty, NO_MOVE } from '../../../src/records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { routeData } from '../../../src/records/route/routeData.ts'
import { simulatedDay } from '../../day.ts'
import { linkedDay } from '../../linkedDay.ts'

/**
 * The day stands at 7:00 when he goes off duty, and a minute later today's log is locked. Tests
 * that start from here begin at 7:01, with OFF_DUTY in force.
 */
async function certifiedEvening() {
  const day = await simulatedDay()
  await day.driver.goes(OFF_DUTY)
  await day.time.passes(MINUTE)
  await lockElog(todayMidnight())
  return day
}

test('who goes back to work on a certified today opens it, and is at work since the tap', async () => {
  const { driver, phone, time, server } = await certifiedEvening()
  await chooseCurrentDuty()
  // Not awaited yet: the promise stays open until the dialog has its answer, which the test gives
  // further down.
  const chosen = saveCurrentDuty({ status: ON_DUTY })
  await expect.poll(() => phone.dialogs.open).toMatchObject([{ title: 'UNLOCK LOG' }])
  await time.passes(8 * MINUTE)
  expect(duty.currentDuty).toBe(OFF_DUTY)
  driver.answers('Yes')
  await chosen
  await time.passes(5 * MINUTE)
  // On duty counts from the tap at 7:01, not from the answer eight minutes later. The 8 and 5
  // minutes lead to 7:14, and a duty that still runs is shown one minute further, so the text ends
  // at 7:15.
  expect(await driver.log()).toBe('off 0-7:01, on 7:01-7:15')
  expect(server.duties()).toEqual([OFF_DUTY, ON_DUTY])
})

test('who leaves a certified today as it is goes on resting, and so does tomorrow', async () => {
  const { driver, phone, time } = await certifiedEvening()
  await chooseCurrentDuty()
  const chosen = saveCurrentDuty({ status: ON_DUTY })
  await expect.poll(() => phone.dialogs.open).toHaveLength(1)
  driver.answers('No')
  await chosen
  driver.answers('No')
  selectMoveType(2)
  // Six in the morning of the next day: the log read now is a new one, and it has to begin with
  // rest at hour 0 although the evening ended with two refusals.
  await time.reaches('2026-06-11T06:00')
  expect([duty.currentDuty, duty.moveType, await driver.log()]).toEqual([OFF_DUTY, NO_MOVE, 'off 0-6:01'])
})

test('a duty that the truck begins on a certified today leaves nothing behind', async () => {
  const { driver, time } = await certifiedEvening()
  // The truck drives off before the log has stored the first duty.
  const answers = [driver.goes(ON_DUTY), driver.goes(DRIVING)]
  expect(await Promise.all(answers)).toEqual(['locked', 'locked'])
  // The duty is held in the duty record and in the CURRENT_DUTY setting. Both are checked, since a
  // refusal that cleared just one of them would leave screen and settings at odds.
  await time.passes(MINUTE)
  expect(duty).toMatchObject({ currentDuty: OFF_DUTY, dayClockedIn: false })
  expect(configNumber('CURRENT_DUTY')).toBe(OFF_DUTY)
})

test('a refusal gives nothing back from before a sign-in', async () => {
  const { driver, time } = await simulatedDay()
  const begun = driver.goes(ON_DUTY)
  // As a new sign-in does, which takes the duty from the driver's log.
  duty.currentDuty = OFF_DUTY
  await begun
  await time.passes(3 * MINUTE)
  await lockElog(todayMidnight())
  // ON_DUTY after this refusal would mean that the change begun before the sign-in, or the refused
  // one, had been put back over the duty that the sign-in took.
  expect(await driver.goes(ON_DUTY)).toBe('locked')
  expect(duty.currentDuty).toBe(OFF_DUTY)
})

test('a team changes seats: each drives in his own log only', async () => {
  const { driver, truck, time } = await linkedDay()
  await driver.goes(ON_DUTY)
  truck.drive()
  await time.passes(10 * MINUTE)
  truck.brake()
  await time.passes(MINUTE)
  void become({ seat: 'beside' })
  truck.drive()
  await time.passes(30 * MINUTE)
  expect(duty.currentDuty).toBe(ON_DUTY)
  // His phone has left the engine to his co-driver's. An officer still reads in his log where the truck stands.
  const miles = truck.state.odometerKm / KM_CONV
  expect(Math.abs(routeData.routeODEnd! - miles)).toBeLessThan(2)
  truck.brake()
  await time.passes(MINUTE)
  // The driver is back at the wheel. He tells the app by choosing "Driving".
  await driver.goes(DRIVING)
  expect(routeData.coDriverNotDriving).toBe(false)
  truck.drive()
  await time.passes(5 * MINUTE)
  truck.brake()
  await time.passes(10 * MINUTE)
  const log = (await readDay(todayMidnight())).filter(({ status }) => status === DRIVING)
  // The first drive is 10 minutes and one at the halt, so 12 is the limit. Had the co-driver's
  // half hour run on in this log, it would be 40 or more. The second is 5 minutes of driving and
  // the few minutes that pass before a halt ends a drive, so at most 13.
  const minutes = log.map(({ starttime, endtime }) => Math.round((endtime - starttime) / MINUTE))
  expect(minutes[0]).toBeLessThanOrEqual(12)
  expect(minutes[1]).toBeLessThanOrEqual(13)
  expect(duty.currentDuty).toBe(ON_DUTY)
  await time.passes(SECOND)
})
