import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../platform/phone.ts'
import { resetRecords } from '../record.ts'
import { checkConnection, connection, setConnection } from './connection.ts'

let phone: SimulatedPhone

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000 })
  phone = simulatedPhone()
  usePhone(phone)
})
afterEach(() => {
  vi.useRealTimers()
  resetRecords()
})

test.each([
  { kind: 'wifi', isConnected: true, wifiConnected: true, hasCellConnection: false },
  { kind: 'ethernet', isConnected: true, wifiConnected: true, hasCellConnection: false },
  { kind: '4g', isConnected: true, wifiConnected: false, hasCellConnection: true },
  { kind: 'unknown', isConnected: true, wifiConnected: false, hasCellConnection: false },
  { kind: 'none', isConnected: false, wifiConnected: false, hasCellConnection: false },
] as const)('on $kind', ({ kind, isConnected, ...flags }) => {
  phone.network.switchTo(kind)
  expect(checkConnection()).toBe(isConnected)
  expect(connection).toMatchObject(flags)
})

test('a spell of connectivity counts from its first check, and what the phone can do is remembered', () => {
  checkConnection()
  vi.setSystemTime(61_000)
  checkConnection()
  expect(connection.lastConnectTime).toBe(1_000)

  setConnection({ iOSixWifiConnection: true })
  phone.network.switchTo('none')
  checkConnection()
  expect(connection).toMatchObject({
    lastConnectTime: -1,
    iOSixWifiConnection: false,
    hasCellConnection: true,
  })
})

test('a ready SIM counts as a cellular connection', () => {
  phone.network.switchTo('wifi')
  setConnection({ simState: 5 })
  checkConnection()
  expect(connection.hasCellConnection).toBe(true)
})
