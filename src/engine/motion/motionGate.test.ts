import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import type { SteppedTime } from '../../../sim/time.ts'
import { tapped } from '../../core/screen/taps.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { getBackgroundPoint } from '../../location/tracker.ts'
import { become, setCurrentDuty } from '../../recording/dutyChange.ts'
import { hearing, linkOpened } from '../../records/engine/engineHeard.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, IN_PERSONAL_CONVEYANCE } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { setLastPosition } from '../../records/route/lastPosition.ts'
import { routeData } from '../../records/route/routeData.ts'
import { storeEngineStateAscii } from '../values/ignition.ts'
import { storeSpeedAscii } from '../values/speed.ts'
import { mustWait, whyNotNow } from './motionGate.ts'

const MOVING = 'VEHICLE IN MOTION'

function engineSaid(mph: number, ago = 0): void {
  linkOpened('Bluetooth LE')
  const at = Date.now() - ago
  Object.assign(hearing, { hasSpoken: true, linkedAt: at, spokeAt: at })
  Object.assign(obdData, { lastTruckSpeed: mph, lastEngineSpeedTime: at, speedHeardAt: at })
}

function phoneSaid(metersPerSecond: number, ago = 0): void {
  setLastPosition({ speed: metersPerSecond, speedAt: Date.now() - ago })
}

function switchedOffRolling(time: SteppedTime): void {
  storeSpeedAscii(13)
  storeEngineStateAscii(0)
  time.sleeps(6 * SECOND)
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
    expect(whyNotNow()).toBe('truck moves')
    truck.brake()
    await time.passes(MINUTE)
    expect(whyNotNow()).toBeUndefined()
    await change()
  }
  expect(duty.currentDuty).toBe(OFF_DUTY)
})

test.each<{ when: string; is: (time: SteppedTime) => unknown; told?: string; only?: 'log loads' }>([
  { when: 'the engine tells 6 mph', is: () => engineSaid(6), told: MOVING },
  { when: 'the engine tells 5 mph', is: () => engineSaid(5) },
  { when: 'the engine fell silent at 60 mph', is: () => engineSaid(60, MINUTE) },
  { when: 'the engine was switched off at 8 mph, and tells no speed since', is: switchedOffRolling },
  { when: 'the phone tells 15.2 mph', is: () => phoneSaid(6.8), told: MOVING },
  { when: 'the phone tells 14.99 mph', is: () => phoneSaid(6.7) },
  { when: 'the last fix was at the ramp of a depot', is: () => phoneSaid(9, 6 * MINUTE) },
  { when: 'the carrier bars nothing', is: moving(() => (motion.BlockAppInMotion = false)) },
  {
    when: 'the other driver drives',
    is: moving(() => Object.assign(routeData, { coDriverNotDriving: true })),
  },
  { when: 'motion doesn’t bar it', is: () => engineSaid(60), only: 'log loads' },
  {
    when: 'the log loads',
    is: () => (logLoading.getElogActive = true),
    only: 'log loads',
    told: 'Give us a second while the LOGs are loading',
  },
])('a tap, when $when', async ({ is, told, only }) => {
  const { phone, time } = await simulatedDay()
  is(time)
  expect(only ? mustWait(only) : mustWait()).toBe(told !== undefined)
  const { open, toasts } = phone.dialogs
  expect([...open.map(({ title }) => title), ...toasts.map(({ message }) => message)]).toEqual(
    told ? [told] : [],
  )
})

test('who drives off without having gone on duty is barred too', async () => {
  const { truck, time } = await simulatedDay({ engineDevice: true })
  truck.startEngine()
  truck.drive()
  await time.passes(2 * MINUTE)
  expect([duty.currentDuty, whyNotNow()]).toEqual([OFF_DUTY, 'truck moves'])
  truck.brake()
  await time.passes(MINUTE)
  expect(whyNotNow()).toBeUndefined()
})

test('who rides to lunch in another car is barred from nothing: it is not his truck that moves', async () => {
  const { driver, truck: car, time } = await simulatedDay()
  await driver.goes(ON_DUTY)
  await time.passes(2 * MINUTE)
  await driver.goes(OFF_DUTY)
  car.drive()
  await time.passes(2 * MINUTE)
  for (const _page of ['home', 'log', 'manifest', 'log']) {
    // As each page does when it opens.
    await getBackgroundPoint()
    await time.passes(10 * SECOND)
    expect(whyNotNow()).toBeUndefined()
  }
})

test('who taps is asked for exact positions, once an hour and never while he drives', async () => {
  const { phone, time } = await simulatedDay()
  phone.position.accuracyMode = { askForHigh: async () => 'declined', openSettings: () => undefined }
  const asked = async () => {
    tapped.emit()
    await time.settled()
    return phone.dialogs.open.length
  }
  engineSaid(60)
  expect(await asked()).toBe(0)
  engineSaid(0)
  expect([await asked(), await asked()]).toEqual([1, 1])
})
