/*
 * Plays the driver's way out on a simulated day, with a simulated phone and server. The tests
 * press back, answer the question, let time pass, and then look at the phone, the server's duties
 * and the event log.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { db } from '../config/db.ts'
import { configNumber } from '../config/settings.ts'
import { MINUTE, SECOND } from '../core/units.ts'
import { OFF_DUTY, ON_DUTY } from '../records/elogRow.ts'
import { tabletPair } from '../records/tabletPair.ts'

const exits = () => db.read("SELECT msg FROM eventlog WHERE msg LIKE 'App Exited%'")

test('nobody leaves at work', async () => {
  const { driver, phone, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  phone.lifeCycle.pressBack()
  await time.passes(MINUTE)
  expect(phone.dialogs.open).toMatchObject([{ message: 'You must be Off Duty to exit.', title: 'ON DUTY' }])
})

// With a slow server, the 9 seconds are the 8 that the exit waits for the log plus one to spare.
// An answer takes 25, so the server still has ON_DUTY as the last duty.
test.each([
  { server: 'answers', trouble: undefined, longest: SECOND, last: OFF_DUTY },
  {
    server: 'is slow',
    trouble: { kind: 'slow', ms: 25 * SECOND } as const,
    longest: 9 * SECOND,
    last: ON_DUTY,
  },
])('what waits gets its chance before the app closes, when the server $server', async (way) => {
  const { driver, phone, server, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(5 * MINUTE)
  await driver.goes(OFF_DUTY)
  // The trouble begins only now, so the server has already heard of ON_DUTY.
  server.suffer(way.trouble)
  phone.lifeCycle.pressBack()
  driver.answers('OK')
  await time.passes(way.longest)
  expect(phone.lifeCycle.exited).toBe(true)
  expect(server.duties().at(-1)).toBe(way.last)
  expect(configNumber('APP_ABNORMALLY_EXITED')).toBe(0)
  // A further minute would bring a second exit to light, as the log must hold exactly one.
  await time.passes(MINUTE)
  expect(await exits()).toEqual([{ msg: 'App Exited for version, 6.0.1' }])
})

test('a phone in a truck starts again', async () => {
  const { driver, phone, time } = await simulatedDay()
  // With a fob set, the same way out ends in a reload instead of an exit.
  tabletPair.fobID = 'V2-00118'
  phone.lifeCycle.pressBack()
  driver.answers('OK')
  await time.passes(10 * SECOND)
  expect(phone.lifeCycle).toMatchObject({ exited: false, reloads: 1 })
})
