import { expect, test } from 'vitest'
import { setConfigID } from '../../config/settings.ts'
import { build, buildOf } from '../../core/build.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { truckRows } from './aboutRows.ts'

const shown = () => Object.fromEntries(truckRows().map(({ name, value }) => [name, value]))

test('what no engine has told is not identified, and no odometer of -1', () => {
  dashboard.dashBoardOffset = 101_000
  setConfigID('METRIC', 1)
  expect(shown()).toMatchObject({
    'VIN:': 'Not Identified',
    'Current Firmware': 'Not Identified',
    'Target Firmware': 'Not Identified',
    'Last Dash Odometer': 'Not Identified',
    'Last Engine Odometer': 'Not Identified',
  })

  obdData.lastTruckDistance = 100_000
  expect(shown()['Last Engine Odometer']).toBe('160934 km')
})

test.each([
  { serial: '123456789012', running: '3B7', target: 'third' },
  { serial: '123456789012', running: 121, target: 'second' },
  { serial: '12345678', running: '3B7', target: 'first' },
])('a device $serial with firmware $running gets the $target', ({ serial, running, target }) => {
  Object.assign(build, buildOf({ cmv: 0 }))
  setConfigID('MODEM_SN', serial)
  Object.assign(firmware, {
    UPDATE_FW: 'first',
    UPDATE_FW2: 'second',
    UPDATE_FW5: 'third',
    ioSixFwVersion: running,
  })
  expect(shown()['Target Firmware']).toBe(target)
})
