import { beforeEach, expect, test } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { resetRecords } from '../../core/record.ts'
import { usePhone } from '../../platform/phone.ts'
import { configText, setConfigID } from '../settings.ts'
import { remember, selectEmail, selectVin } from './pickers.ts'

let phone: SimulatedPhone

beforeEach(() => {
  resetRecords()
  phone = simulatedPhone()
  usePhone(phone)
})

test('without an address there is nothing to pick', async () => {
  expect(await selectEmail()).toBeUndefined()
  expect(phone.dialogs.open).toEqual([])
})

test.each([
  { pick: selectEmail, driver: 'b@fleet.example', picked: 'b@fleet.example' },
  { pick: selectEmail, driver: 'dismisses', picked: '' },
  { pick: selectVin, driver: '1M8GDM9AXKP042788', picked: '1M8GDM9AXKP042788' },
  { pick: selectVin, driver: 'None', picked: '' },
])('$driver gives "$picked"', async ({ pick, driver, picked }) => {
  setConfigID('SEND_EMAIL_LIST', 'a@fleet.example;b@fleet.example')
  setConfigID('MY_VIN_LIST', '1M8GDM9AXKP042788')
  phone.dialogs.answer(driver)
  expect(await pick()).toBe(picked)
})

test.each([
  { stored: '0', list: 'b@fleet.example' },
  { stored: 'a@fleet.example', list: 'a@fleet.example;b@fleet.example' },
  { stored: 'b@fleet.example', list: 'b@fleet.example' },
])('an address used after "$stored" makes the list "$list"', async ({ stored, list }) => {
  setConfigID('SEND_EMAIL_LIST', stored)
  await remember('SEND_EMAIL_LIST', 'b@fleet.example')
  expect(configText('SEND_EMAIL_LIST')).toBe(list)
})
