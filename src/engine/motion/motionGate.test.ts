import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { setAcceptedSpeed, setLastTimestamp } from '../../config/signIn.ts'
import { MINUTE } from '../../core/units.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { motion } from '../../records/engine/motion.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { routeData } from '../../records/work/routeData.ts'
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

const moving = (also: () => unknown) => () => {
  engineSaid(60)
  also()
}

test.each<{ when: string; is: () => unknown; told?: string; skipMotion?: true }>([
  { when: 'the engine tells 6 mph', is: () => engineSaid(6), told: MOVING },
  { when: 'the engine tells 5 mph', is: () => engineSaid(5) },
  { when: 'the engine fell silent at 60 mph', is: () => engineSaid(60, MINUTE) },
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
