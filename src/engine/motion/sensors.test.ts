import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { HARD_STOP } from '../../elog/events/eldEvents.ts'
import { motion } from '../../records/engine/motion.ts'
import { DRIVING } from '../../records/log/elogRow.ts'
import { startAccelerometerMotionCheck } from './sensors.ts'

const G = 9.81

test.each([
  { when: '1.2 g last 800 ms, twice', kmh: 80, samples: 5, stops: 1 },
  { when: 'they last 600 ms', kmh: 80, samples: 4, stops: 0 },
  { when: 'the phone falls off its holder', kmh: 80, samples: 5, turns: 3, stops: 0 },
  { when: 'the engine watches for them', kmh: 80, samples: 5, byEngine: 1, stops: 0 },
  { when: 'the truck is slow', kmh: 30, samples: 5, stops: 0 },
])('hard stops, when $when', async ({ kmh, samples, turns = 0, byEngine = 0, stops }) => {
  const { driver, truck, time, phone, server } = await simulatedDay({
    engineDevice: true,
    settings: {
      RegisterBehaviorChanges: 1,
      RegisterBehaviorChangesAccel: 1,
      RegisterBehaviorChangesV2: byEngine,
    },
  })
  server.goesAway()
  await driver.goes(DRIVING)
  truck.driveAt(kmh)
  await time.passes(2 * MINUTE)

  phone.motion.rotate({ x: 0, y: turns, z: 0, at: Date.now() })
  const once = [...Array(samples).fill(2.2 * G), ...Array(10).fill(G)]
  for (const z of [...once, ...once]) {
    phone.motion.shake({ x: 0, y: 0, z, at: Date.now() })
    await time.passes(200)
  }
  const noted = await db.read<{ freq: string }>('SELECT freq FROM eventlog WHERE eventtype = ?', [HARD_STOP])
  expect(noted).toHaveLength(stops)
  for (const { freq } of noted)
    expect(freq).toMatch(/Event Offset: 800, G Force: 1.200, .* Event Occurred: True/)
})

test('the phone counts how long it has lain still', async () => {
  const { time, phone } = await simulatedDay()
  startAccelerometerMotionCheck()
  for (const x of [0, 0, 0.1, 0.5, 0.4, 0.5, 0.4]) {
    await time.passes(SECOND)
    phone.motion.shake({ x, y: 0, z: G, at: Date.now() })
  }
  expect(motion.elapsedStationaryTime).toBe(3 * SECOND)
})
