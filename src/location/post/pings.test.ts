/*
 * Pings are counted here by what reaches a simulated carrier while a stepped clock runs. Before
 * each test a driver signs in on a phone that lies still, pairing pings are off and the rapid ping
 * is set to one minute. The tests then change duty, engine, pairing or build, and count again over
 * the next minutes. What one count leaves behind, such as the end of a duty, carries over into the
 * next one of the same test.
 */
import { beforeEach, expect, test } from 'vitest'
import { type Carrier, openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { type SteppedTime, steppedTime } from '../../../sim/time.ts'
import { configNumber, setConfigID } from '../../config/settings.ts'
import { setUserKey } from '../../config/signIn.ts'
import { build, buildOf } from '../../core/build.ts'
import { DAY_UNIX, HOUR, MINUTE } from '../../core/text/units.ts'
import { linkOpened } from '../../records/engine/engineHeard.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { duty } from '../../records/log/duty.ts'
import { OFF_DUTY, ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { startPairingPing, startRapidPing } from './pings.ts'

let time: SteppedTime
let carrier: Carrier

beforeEach(async () => {
  time = steppedTime('2026-05-04T08:00')
  carrier = openCarrier()
  const phone = await driverPhone(carrier)
  phone.position.moveTo({ at: Date.now(), lat: 37.0655, lon: -94.542, accuracyMeters: 6 })
  signIn(carrier.driver('Dale'))
  // A paired tablet would have pings of its own.
  tabletPair.pingMinutes = 0
  Object.assign(build, buildOf({ vexaeld: 0 }))
  // This has to stand before startRapidPing, which reads the interval once, when it sets its
  // timer.
  setConfigID('RAPID_GPS_FREQUENCY', MINUTE)
})

/** How many positions have come in this many minutes. */
async function pingsIn(minutes: number): Promise<number> {
  // The list may not exist before the first position has come, which counts as zero.
  const before = carrier.holdings.received.positions?.length ?? 0
  await time.passes(minutes * MINUTE)
  return (carrier.holdings.received.positions?.length ?? 0) - before
}

test('a truck at work is told of each minute, and two minutes longer', async () => {
  startRapidPing()
  expect(await pingsIn(3)).toBe(0)
  duty.currentDuty = ON_DUTY
  expect(await pingsIn(3)).toBe(3)
  // The tick that first sees him off duty notes the time and still pings. So does the next, one
  // minute later. The third finds two minutes gone and is silent, as are the rest: 2 of 5.
  duty.currentDuty = OFF_DUTY
  expect(await pingsIn(5)).toBe(2)

  // Ignition alone doesn't count as work while no engine device is heard. The link opened below
  // makes the difference.
  Object.assign(obdData, { ignitionOn: true })
  expect(await pingsIn(3)).toBe(0)
  linkOpened('Bluetooth LE')
  expect(await pingsIn(3)).toBe(3)
  Object.assign(obdData, { ignitionOn: false })
  expect(await pingsIn(5)).toBe(2)

  // Duty is off and the ignition too, so these three pings come from the short standstill of a
  // paired truck, less than the hour set here.
  Object.assign(tabletPair, { assetID: 12, connectLoggedOut: HOUR })
  expect([await pingsIn(3), routeData.routeTractorID]).toEqual([3, 12])
})

test('a white-label edition pings once a day', async () => {
  Object.assign(build, buildOf({ vexaeld: 2 }))
  duty.currentDuty = ON_DUTY
  startRapidPing()
  // The start has replaced the minute from the setup with a day, so five minutes bring nothing.
  expect([await pingsIn(5), configNumber('RAPID_GPS_FREQUENCY')]).toEqual([0, DAY_UNIX])
})

test('in agriculture, a tablet without a driver tells where its truck is', async () => {
  Object.assign(build, buildOf({ agriculture: 1 }))
  setUserKey('')
  tabletPair.pingMinutes = 15
  startPairingPing()
  // Pings come after 30 seconds and one minute, then at minute 15: two by minute 2, none by minute
  // 14, one by minute 16.
  expect([await pingsIn(2), await pingsIn(12), await pingsIn(2)]).toEqual([2, 0, 1])
})
