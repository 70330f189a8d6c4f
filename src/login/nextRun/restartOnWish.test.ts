/*
 * Gives restart orders to a simulated phone and counts how often it reloads. Each order is started
 * without being awaited, because it sits in timed waits that end only when the test moves the
 * clock on. What holds an order back is shared state that the tests set directly: the fetch flag,
 * the officer's recap, the closing flag and a store that reports failure.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { holdsInMemory } from '../../core/heldInMemory.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { appState } from '../../records/app/appState.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { roadside } from '../../records/log/roadside.ts'
import { isUploadCycleRunning } from '../../upload/uploadCycle.ts'
import { restartOnWish } from './restartOnWish.ts'

test('the carrier restarts the app when the log is at the office', async () => {
  const { driver, phone, server, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  void restartOnWish('when idle')
  await time.passes(MINUTE)
  expect([phone.lifeCycle.reloads, server.duties().at(-1)]).toEqual([1, ON_DUTY])
})

test('while the log keeps coming down, the app goes on and so does the log', async () => {
  const { driver, phone, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  logLoading.getElogActive = true
  void restartOnWish('when idle')
  // Ten checks, 2 seconds apart, end after 20 seconds. At 25 the order has already been given up,
  // so clearing the flag now must not bring it back.
  await time.passes(25 * SECOND)
  logLoading.getElogActive = false
  await time.passes(10 * MINUTE)
  expect([phone.lifeCycle.reloads, isUploadCycleRunning()]).toEqual([0, true])
  expect(await driver.log()).toMatch(/on\*? 7-7:1\d$/)
})

test('an officer reads the log to the end first', async () => {
  const { phone, time } = await simulatedDay()
  roadside.startedRecap = true
  void restartOnWish('when idle')
  // The officer is waited for before the recording is stopped and the checks are counted, so ten
  // minutes here don't use up the order.
  await time.passes(10 * MINUTE)
  expect(phone.lifeCycle.reloads).toBe(0)
  roadside.startedRecap = false
  await time.passes(MINUTE)
  expect(phone.lifeCycle.reloads).toBe(1)
})

test('while the phone can’t store everything, the app goes on and so do the uploads', async () => {
  const { phone, time } = await simulatedDay()
  let isFull = true
  holdsInMemory(async () => !isFull)
  void restartOnWish('when idle')
  await time.passes(MINUTE)
  isFull = false
  expect([phone.lifeCycle.reloads, isUploadCycleRunning()]).toEqual([0, true])
})

test.each(['now', 'when idle'] as const)(
  'an app that the driver is closing is not restarted %s',
  async (when) => {
    const { phone, time } = await simulatedDay()
    // Set before the order is given, so both kinds return at the first look at it, before anything
    // is stopped or stored.
    appState.shuttingDown = true
    void restartOnWish(when)
    await time.passes(MINUTE)
    expect(phone.lifeCycle.reloads).toBe(0)
  },
)
