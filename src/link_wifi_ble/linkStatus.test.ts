import { expect, test } from 'vitest'
import { linkedDay } from '../../sim/linkedDay.ts'
import { storeSettings } from '../config/settings.ts'
import { MINUTE } from '../core/text/units.ts'
import { aboutDevice, shownLink } from './linkStatus.ts'

test.each(['OBD-II', 'J1939', 'IOSiX'] as const)(
  'the About page tells that a %s is connected',
  async (make) => {
    const { device, time, truck } = await linkedDay({ engineDevice: make })
    truck.startEngine()
    await time.passes(MINUTE)
    expect(aboutDevice()).toMatchObject({ strRange: ' - Connected', aboutPluginColor: 'green' })
    device.unplug()
    await time.passes(3 * MINUTE)
    expect(aboutDevice().aboutPluginColor).toBe('red')
  },
)

test("a Canadian's ELD counts the silence of a device that never spoke, and shows no link", async () => {
  const { time } = await linkedDay({ engineDevice: false })
  await storeSettings({ HOME_COUNTRY: 1, PLUGIN_DISPLAY_TIMEOUT: 10 * MINUTE })
  await time.passes(2 * MINUTE)
  expect(shownLink(Date.now())).toBe('down')
})
