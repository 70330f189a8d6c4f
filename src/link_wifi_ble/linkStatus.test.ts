import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { MINUTE } from '../core/text/units.ts'
import { isItPairedStr } from './linkStatus.ts'

test.each(['OBD-II', 'J1939', 'IOSiX'] as const)(
  'the About page tells that a %s is connected',
  async (make) => {
    const { device, time, truck } = await linkedDay({ engineDevice: make })
    truck.startEngine()
    await time.passes(MINUTE)
    expect(isItPairedStr()).toMatchObject({ strRange: ' - Connected', aboutPluginColor: 'green' })
    device.unplug()
    await time.passes(3 * MINUTE)
    expect(isItPairedStr().aboutPluginColor).toBe('red')
  },
)
