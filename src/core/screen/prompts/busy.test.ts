/*
 * Drives the busy overlay with fake timers and a simulated phone, so that limits of many seconds
 * pass at once. Overlay and timers are shared by all tests here, which is why the records are
 * reset after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../../platform/phone.ts'
import { resetRecords } from '../../record.ts'
import { busy, hideGeoLocating, modalDisplay, modalHideTry, modalShowTry, showGeoLocating } from './busy.ts'

let phone: SimulatedPhone

beforeEach(() => {
  vi.useFakeTimers()
  phone = simulatedPhone()
  usePhone(phone)
})
afterEach(() => {
  vi.useRealTimers()
  resetRecords()
})

test('shown without a message, it keeps the one it had; any hide ends it', () => {
  modalShowTry('Loading Manifest . . .')
  modalShowTry()
  expect(busy).toEqual({ isShown: true, modalMessage: 'Loading Manifest . . .' })
  modalHideTry()
  expect(busy.isShown).toBe(false)
})

test("a wait that is over doesn't cut the next one short", () => {
  modalDisplay('Loading Messages . . .', 10_000)
  vi.advanceTimersByTime(9_000)
  modalHideTry()
  modalDisplay('Loading  . . .', 4_500)
  // The clock now stands at 13 s, past the 10 s at which the first wait would have run out. The
  // second ends at 9 + 4.5 = 13.5 s.
  vi.advanceTimersByTime(4_000)
  expect(busy.isShown).toBe(true)
  vi.advanceTimersByTime(500)
  expect(busy.isShown).toBe(false)
})

test('the wait for a position ends with it, or after 15 s with a message', () => {
  showGeoLocating('GEO Locating')
  vi.advanceTimersByTime(3_000)
  hideGeoLocating()
  // Far beyond the 15 s limit: a timer that outlived the hiding would have opened its message by
  // now.
  vi.advanceTimersByTime(60_000)
  expect(phone.dialogs.open).toEqual([])

  showGeoLocating('GEO Locating')
  vi.advanceTimersByTime(60_000)
  expect(busy.isShown).toBe(false)
  expect(phone.dialogs.open).toMatchObject([
    { message: "We're sorry we were not able to get your location", title: "Couldn't Get Location" },
  ])
})
