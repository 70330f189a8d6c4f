import { expect, test, vi } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { getAppNumericVer } from '../../config/facts/version.ts'
import { setAcceptedSpeed, setLastTimestamp } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { become, setCurrentDuty } from '../../recording/dutyChange.ts'
import { appUpdate } from '../../records/app/appUpdate.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, IN_PERSONAL_CONVEYANCE } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { routeData } from '../../records/route/routeData.ts'
import { storeEngineStateAscii } from '../values/ignition.ts'
import { storeSpeedAscii } from '../values/speed.ts'
import { vehicleInMotion } from './motionGate.ts'

const MOVING = 'VEHICLE IN MOTION'

function engineSaid(mph: number, ago = 0): void {
  Object.assign(obdData, {
    speedBroadcasting: true,
    lastTruckSpeed: mph,
    lastStreamResponseBLE: Date.now() - ago,
  })
  engineLink.lastIoSixMessageReport = Date.now() - ago
}

function phoneSaid(metersPerSecond: number, ago = 0): void {
  setAcceptedSpeed(metersPerSecond)
  setLastTimestamp(Date.now() - ago)
}

function switchedOffRolling(): void {
  storeSpeedAscii(13)
  storeEngineStateAscii(0)
  vi.setSystemTime(Date.now() + 6 * SECOND)
  engineSaid(8)
  storeEngineStateAscii(0)
}

const moving = (also: () => unknown) => () => {
  engineSaid(60)
  also()
}

test.each([
  { as: 'off duty', begins: () => setCurrentDuty(OFF_DUTY) },
  {
    as: 'in personal conveyance',
    begins: () => setCurrentDuty(OFF_DUTY).then(() => become({ move: IN_PERSONAL_CONVEYANCE })),
  },
])('who drives on $as after his work is barred as before', async ({ begins }) => {
  const { driver, truck, time } = await simulatedDay({ engineDevice: true })
  await driver.goes(ON_DUTY)
  truck.startEngine()
  for (const change of [begins, () => undefined]) {
    truck.drive()
    await time.passes(2 * MINUTE)
    expect(vehicleInMotion({ quiet: true })).toBe(true)
    truck.brake()
    await time.passes(MINUTE)
    expect(vehicleInMotion({ quiet: true })).toBe(false)
    await change()
  }
  expect(duty.currentDuty).toBe(OFF_DUTY)
})

test.each<{ when: string; is: () => unknown; told?: string; skipMotion?: true }>([
  { when: 'the engine tells 6 mph', is: () => engineSaid(6), told: MOVING },
  { when: 'the engine tells 5 mph', is: () => engineSaid(5) },
  { when: 'the engine fell silent at 60 mph', is: () => engineSaid(60, MINUTE) },
  { when: 'the engine was switched off at 8 mph, and tells no speed since', is: switchedOffRolling },
  { when: 'the phone tells 15.2 mph', is: () => phoneSaid(6.8), told: MOVING },
  { when: 'the phone tells 14.99 mph', is: () => phoneSaid(6.7) },
  { when: 'the last fix was at the ramp of a depot', is: () => phoneSaid(9, 6 * MINUTE) },
  { when: 'the carrier bars nothing', is: moving(() => (motion.BlockAppInMotion = false)) },
  { when: 'the other driver drives', is: moving(() => (routeData.coDriverNotDriving = true)) },
  { when: 'motion doesn’t bar it', is: () => engineSaid(60), skipMotion: true },
  {
    when: 'the log loads',
    is: () => (logLoading.getElogActive = true),
    skipMotion: true,
    told: 'LOADING LOGs',
  },
])('a tap, when $when', async ({ is, told, skipMotion }) => {
  const { phone } = await simulatedDay()
  is()
  expect(vehicleInMotion({ skipMotion })).toBe(told !== undefined)
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(told ? [told] : [])
})

test('an outdated lite app leads a resting driver to the store, and lets a working one work', async () => {
  const { driver, phone, time } = await simulatedDay()
  Object.assign(build, buildOf({ liteVer: 1, vexaeld: 0 }))
  appUpdate.updateAppVer = getAppNumericVer()
  expect(vehicleInMotion()).toBe(false)

  appUpdate.updateAppVer++
  expect(vehicleInMotion()).toBe(true)
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(['APP OUT OF DATE'])
  driver.answers('Ok')
  await time.settled()
  expect(phone.browser.went).toEqual(['store'])

  await driver.goes(ON_DUTY)
  expect(vehicleInMotion()).toBe(false)
})

test('who drives off without having gone on duty is barred too', async () => {
  const { truck, time } = await simulatedDay({ engineDevice: true })
  truck.startEngine()
  truck.drive()
  await time.passes(2 * MINUTE)
  expect([duty.currentDuty, vehicleInMotion({ quiet: true })]).toEqual([OFF_DUTY, true])
  truck.brake()
  await time.passes(MINUTE)
  expect(vehicleInMotion({ quiet: true })).toBe(false)
})
