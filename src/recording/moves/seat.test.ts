import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { storeSettings } from '../../config/settings.ts'
import { modalButton, prompt } from '../../core/screen/prompts/prompt.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { NO_MOVE } from '../../records/log/duty.ts'
import { DRIVING, OFF_DUTY, ON_DUTY, SLEEPER } from '../../records/log/elogRow.ts'
import { become } from '../dutyChange.ts'

test.each([
  { when: 'has stopped by now', isOld: true, log: /, drive 7:03-7:\d+$/ },
  { when: 'has taken over again since', isOld: false, log: /, drive 7:03-7:08, on 7:08-7:\d+$/ },
])('he moves the truck for a few minutes, and the colleague $when', async ({ isOld, log }) => {
  const { driver, server, time, truck } = await linkedDay({ engineDevice: true })
  const carrierSays = (drives: 0 | 1) =>
    (server.holdings.positionReply = { S: `11,,,${drives}`, UpdateJobs: 0 })
  await driver.goes(ON_DUTY)
  await become({ seat: 'beside' })
  await time.passes(2 * MINUTE)
  carrierSays(isOld ? 1 : 0)
  await become({ move: NO_MOVE })
  truck.drive()
  await time.passes(4 * MINUTE)
  truck.brake()
  await time.passes(MINUTE)
  carrierSays(1)
  truck.drive()
  // The carrier hears of the colleague's stop ten minutes late at most.
  await time.passes(3 * MINUTE)
  if (isOld) carrierSays(0)
  await time.passes(17 * MINUTE)
  expect(await driver.log()).toMatch(log)
})

test.each([
  { who: 'Renee', rests: SLEEPER, question: 'DRIVER SELECTION' },
  { who: 'Renee', rests: OFF_DUTY, question: 'DRIVER SELECTION' },
  { who: 'Dale', rests: SLEEPER, question: undefined },
] as const)(
  '$who’s phone slept while $who rested (duty $rests): a co-driver may have driven, and who drives next is asked: $question',
  async ({ who, rests, question }) => {
    const { driver, time } = await simulatedDay({ who })
    await driver.goes(ON_DUTY)
    await time.passes(5 * MINUTE)
    await driver.goes(rests)
    time.sleeps(25 * MINUTE)
    await time.passes(MINUTE)
    await driver.goes(ON_DUTY)
    await time.passes(SECOND)
    expect(prompt.shown?.modalTitle).toBe(question)
  },
)

test('the carrier hasn’t heard yet that the colleague has stopped: who goes to work at that stop is asked who drives', async () => {
  const { driver, server, time } = await simulatedDay({ who: 'Renee' })
  await driver.goes(SLEEPER)
  time.sleeps(25 * MINUTE)
  await time.passes(SECOND)
  server.holdings.positionReply = { S: '11,,,1', UpdateJobs: 0 }
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  expect(prompt.shown?.modalTitle).toBe('DRIVER SELECTION')
})

test.each([
  {
    whom: 'the carrier has heard to drive and to stop',
    isHeard: true,
    log: /^off 0-7:01, on 7:01-7:28, drive 7:28-7:\d+$/,
  },
  {
    whom: 'the carrier never hears, as she keeps her log elsewhere',
    isHeard: false,
    log: /^off 0-7:01, on 7:01-7:\d+$/,
  },
])('he leaves the question who drives open beside a colleague of whom $whom', async ({ isHeard, log }) => {
  const { driver, server, time, truck } = await linkedDay({ engineDevice: true })
  const carrierSays = (drives: 0 | 1) =>
    (server.holdings.positionReply = { S: `11,,,${drives}`, UpdateJobs: 0 })
  await driver.goes(ON_DUTY)
  if (!isHeard) await become({ seat: 'beside' })
  carrierSays(isHeard ? 1 : 0)
  await time.passes(MINUTE)
  truck.drive()
  await time.passes(9 * MINUTE)
  truck.brake()
  await time.passes(9 * MINUTE)
  carrierSays(0)
  await time.passes(2 * MINUTE)
  truck.drive()
  await time.passes(15 * MINUTE)
  expect(await driver.log()).toMatch(log)
})

test.each([true, false])(
  'who had a co-driver once, forgot to leave Sleeper, and has driven since (told on the way: %s), isn’t asked',
  async (onTheWay) => {
    const { driver, time, truck } = await linkedDay({ engineDevice: true })
    await storeSettings({ HAS_CO_DRIVER: 1 })
    await driver.goes(SLEEPER)
    await time.passes(3 * MINUTE)
    truck.drive()
    await time.passes(4 * MINUTE)
    if (onTheWay) await driver.goes(DRIVING)
    await time.passes(4 * MINUTE)
    truck.brake()
    await time.passes(MINUTE)
    await driver.goes(ON_DUTY)
    await time.passes(MINUTE)
    // Only at that stop he says that he drives.
    if (!onTheWay) modalButton(1)
    await driver.goes(OFF_DUTY)
    await time.passes(40 * MINUTE)
    await driver.goes(ON_DUTY)
    await time.passes(MINUTE)
    expect(prompt.shown).toBeUndefined()
  },
)

test.each([
  { when: 'both phones have recorded his drive', drives: [0, 1, 1], asks: true },
  { when: 'she has driven before, and her phone sleeps since', drives: [1, 1, 1], asks: false },
  { when: 'she has left the wheel on the way', drives: [0, 1, 0], asks: false },
] as const)(
  'of a co-driver who drives by her log, he is asked who drove: $asks, if $when',
  async ({ drives: [before, atFirst, atLast], asks }) => {
    const { driver, server, time, truck } = await linkedDay({ engineDevice: true })
    const carrierSays = (drives: 0 | 1) =>
      (server.holdings.positionReply = { S: `11,,,${drives}`, UpdateJobs: 0 })
    carrierSays(before)
    await driver.goes(ON_DUTY)
    await time.passes(8 * MINUTE)
    await become({ seat: 'wheel' })
    truck.drive()
    await time.passes(30 * SECOND)
    carrierSays(atFirst)
    await time.passes(6 * MINUTE)
    carrierSays(atLast)
    await time.passes(6 * MINUTE)
    truck.brake()
    await time.passes(2 * MINUTE)
    expect(prompt.shown?.modalMsg.endsWith('Did you drive?') ?? false).toBe(asks)
  },
)

test('who leaves the wheel and goes to bed has driven until then, and isn’t asked whether the drive that follows was his', async () => {
  const { driver, server, time, truck } = await linkedDay({ engineDevice: true })
  const carrierSays = (drives: 0 | 1) =>
    (server.holdings.positionReply = { S: `11,,,${drives}`, UpdateJobs: 0 })
  carrierSays(0)
  await driver.goes(ON_DUTY)
  await time.passes(3 * MINUTE)
  truck.drive()
  await time.passes(20 * MINUTE)
  truck.brake()
  await time.passes(MINUTE)
  await become({ seat: 'beside' })
  await driver.goes(SLEEPER)
  await time.passes(MINUTE)
  truck.drive()
  await time.passes(30 * SECOND)
  carrierSays(1)
  await time.passes(15 * MINUTE)
  truck.brake()
  await time.passes(3 * MINUTE)
  expect(prompt.shown).toBeUndefined()
  expect(await driver.log()).toMatch(/, drive 7:04-7:25, sleep 7:25-/)
})

test('who has just said that he doesn’t drive is asked again after the next stretch, however short', async () => {
  const { driver, server, time, truck } = await linkedDay({ engineDevice: true })
  const carrierSays = (drives: 0 | 1) =>
    (server.holdings.positionReply = { S: `11,,,${drives}`, UpdateJobs: 0 })
  await driver.goes(ON_DUTY)
  await become({ seat: 'beside' })
  for (const _ of ['to the scale', 'to the pump']) {
    truck.drive()
    carrierSays(1)
    await time.passes(5 * MINUTE)
    truck.brake()
    await time.passes(MINUTE)
    carrierSays(0)
    await time.passes(4 * MINUTE)
    expect(prompt.shown?.modalTitle).toBe('DRIVER SELECTION')
    modalButton(2)
    await time.passes(MINUTE)
  }
})
