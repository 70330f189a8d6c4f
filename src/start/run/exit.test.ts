import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'

const exits = () => db.read("SELECT msg FROM eventlog WHERE msg LIKE 'App Exited%'")

test('nobody leaves at work', async () => {
  const { driver, phone, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  phone.lifeCycle.pressBack()
  await time.passes(MINUTE)
  expect(phone.dialogs.open).toMatchObject([{ message: 'You must be Off Duty to exit.', title: 'ON DUTY' }])
})

test('a driver who goes to work while he is asked stays in the app', async () => {
  const { driver, phone, time } = await simulatedDay()
  phone.lifeCycle.pressBack()
  await time.passes(SECOND)
  await driver.goes(ON_DUTY)
  driver.answers('OK')
  await time.passes(MINUTE)
  expect(phone.lifeCycle.exited).toBe(false)
})

test.each([
  { server: 'answers', ms: 0, last: OFF_DUTY },
  { server: 'is still busy with an older copy', ms: 3 * SECOND, last: OFF_DUTY },
  { server: 'is too slow', ms: 25 * SECOND, last: ON_DUTY },
])('what waits gets eight seconds before the app closes, when the server $server', async ({ ms, last }) => {
  const { driver, phone, server, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(5 * MINUTE)
  server.suffer({ kind: 'slow', ms })
  void uploadELD('test')
  await time.settled()
  await driver.goes(OFF_DUTY)
  phone.lifeCycle.pressBack()
  driver.answers('OK')
  await time.passes(7 * SECOND)
  expect(phone.lifeCycle.exited).toBe(false)
  await time.passes(SECOND)
  expect(phone.lifeCycle.exited).toBe(true)
  expect(server.duties().at(-1)).toBe(last)
  expect(configNumber('APP_ABNORMALLY_EXITED')).toBe(0)
})

test('the exit is written once, however often the driver presses', async () => {
  const { driver, phone, server, time } = await simulatedDay()
  server.suffer({ kind: 'slow' })
  await driver.goes(SLEEPER)
  for (const _ of [1, 2]) {
    phone.lifeCycle.pressBack()
    driver.answers('OK')
    await time.passes(SECOND)
  }
  await time.passes(MINUTE)
  expect(await exits()).toEqual([{ msg: 'App Exited for version, 6.0.1' }])
})

test('a phone in a truck starts again', async () => {
  const { driver, phone, time } = await simulatedDay()
  tabletPair.fobID = 'V2-00118'
  phone.lifeCycle.pressBack()
  driver.answers('OK')
  await time.passes(10 * SECOND)
  expect(phone.lifeCycle).toMatchObject({ exited: false, reloads: 1 })
})
