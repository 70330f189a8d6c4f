/*
 * Both makes of device are unplugged while the engine runs. Forty seconds later the rpm among a
 * position's extra fields must be 0, not the last value heard.
 */
import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { engineExtras } from '../location/post/postFields.ts'

const toldRpm = () => Number(engineExtras().split(',')[1])

test.each(['IOSiX', 'OBD-II'] as const)(
  'what a lost %s told goes with no position any more',
  async (make) => {
    const { truck, device, time } = await linkedDay({ engineDevice: make })
    truck.startEngine()
    await time.passes(MINUTE)
    expect(toldRpm()).toBe(truck.state.rpm)
    device.unplug()
    await time.passes(40 * SECOND)
    expect(toldRpm()).toBe(0)
  },
)
