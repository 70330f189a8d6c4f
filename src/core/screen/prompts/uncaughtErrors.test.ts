/*
 * Reports faults of several shapes and reads the toasts of the simulated phone to see what reaches
 * the driver. Each test starts with a fresh phone and with diagnostics on, because whether errors
 * are shown is kept in the module from one test to the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { type SimulatedPhone, simulatedPhone } from '../../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../../platform/phone.ts'
import { build, buildOf } from '../../build.ts'
import { reportException, reportGlobalError, showErrorsWhile } from './uncaughtErrors.ts'

let phone: SimulatedPhone
const toasts = () => phone.dialogs.toasts.map(({ message }) => message)

beforeEach(() => {
  phone = simulatedPhone()
  usePhone(phone)
  showErrorsWhile(() => true)
})

/**
 * The stack is written by hand, as a real one would name lines of this test. Its second line
 * supplies the place: "12:7" becomes "12/7", and without that line nothing follows the dash.
 */
const faultAt = (message: string, ...stack: string[]) =>
  Object.assign(new Error(message), { stack: [`Error: ${message}`, ...stack].join('\n') })

test.each([
  { fault: faultAt('x', '    at save (http://localhost/log.js:12:7)'), text: 'x - 12/7' },
  { fault: faultAt('x', '    at http://localhost/log.js:12:7'), text: 'x - 12/7' },
  { fault: faultAt('x'), text: 'x - ' },
  { fault: 'no reason', text: 'no reason - ' },
  { fault: undefined, text: 'Unknown Error - ' },
])('the driver reads $text', ({ fault, text }) => {
  reportException(fault)
  expect(toasts()).toEqual([text])
})

test('an error outside the framework tells its line, and known noise is left out', () => {
  reportGlobalError('x', 'http://localhost/log.js', 12)
  reportGlobalError('ResizeObserver loop completed with undelivered notifications.', '', 0)
  reportException(faultAt('[Vue warn] Duplicate keys found during update: 7'))
  expect(toasts()).toEqual(['x - 12'])
})

test('without diagnostics, and in a demonstration, the driver sees nothing', () => {
  showErrorsWhile(() => false)
  reportException(faultAt('x'))
  // Diagnostics are on again, so only the demonstration can keep the second fault quiet.
  showErrorsWhile(() => true)
  Object.assign(build, buildOf({ vorlDemo: 1 }))
  reportException(faultAt('x'))
  // Put back before the check, since a failed check would end the test here and leave the shared
  // build changed.
  Object.assign(build, buildOf())
  expect(toasts()).toEqual([])
})
