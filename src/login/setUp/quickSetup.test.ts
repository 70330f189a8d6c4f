/*
 * Runs the set-up against a simulated carrier and phone. The tests prepare profile or settings,
 * open the set-up, change what the driver would change, and then look at the profile, the settings
 * or the page stack. The order matters: `openQuickSetup` copies the profile into the fields, so a
 * value set before it counts as already there, and one set after it as the driver's change.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { configNumber, configText, storeSettings } from '../../config/settings.ts'
import { pageStack, pushPage } from '../../core/screen/pages/pageStack.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { doneQuickStart, leaveSetUp } from './doneQuickStart.ts'
import { openQuickSetup } from './openQuickSetup.ts'
import { quickSetup } from './quickSetup.ts'
import { START_PAGE, singleQuickStartStep } from './walk.ts'

// Opens a carrier and signs a driver in before each test, with 'home' pushed as the first page.
beforeEach(async () => {
  const office = openCarrier()
  await driverPhone(office)
  signIn(office.driver('Marcus'))
  await pushPage('home')
})

test.each([
  { name: 'Smith, John', licence: 'D12 34 TX' },
  { name: 'Maria de los Angeles Garcia de Leon', licence: 'H204118367 MO' },
  { name: 'Cher', licence: '' },
])('$name is still called so after a set-up that didn’t ask him', async ({ name, licence }) => {
  // Put together again from its parts, 'D12 34 TX' would lose its inner blank, and 'Smith, John'
  // would change its order.
  Object.assign(lte, { driverName: name, driverLicense: licence })
  openQuickSetup(false)
  await doneQuickStart()
  expect([lte.driverName, lte.driverLicense]).toEqual([name, licence])
})

test('a new name and licence reach profile and log', async () => {
  Object.assign(lte, { driverName: 'Smith, John', driverLicense: 'D12 34 TX' })
  openQuickSetup(false)
  expect(quickSetup).toMatchObject({ driverLicense: 'D12 34', driverLicenseState: 'TX' })
  // The state isn't touched here, so TX from the opening is joined to the new number.
  Object.assign(quickSetup, { firstName: "John 'Jack'", lastName: 'Smith ', driverLicense: 'D12 35' })
  await doneQuickStart()
  expect(lte).toMatchObject({ driverName: 'John Jack Smith', driverLicense: 'D1235 TX' })
  expect(carrier.DriversLicense).toBe('D1235 TX')
})

test('a move that nobody signed for stays forbidden, and one that is switched off is', async () => {
  await storeSettings({ ALLOW_YARD: 0, ALLOW_PERSONAL: 1 })
  openQuickSetup(true)
  // Each move is on in one place only: the yard move in the profile, the personal one in the
  // settings. Neither may end up on.
  Object.assign(lte, { allowYard: true, allowPersonal: false })
  await doneQuickStart()
  expect([configNumber('ALLOW_YARD'), configNumber('ALLOW_PERSONAL'), lte.allowYard]).toEqual([0, 0, false])
})

test('a language that the app doesn’t have is English', async () => {
  await storeSettings({ CURRENT_LANGUAGE: 'Klingon' })
  openQuickSetup(false)
  expect(configText('CURRENT_LANGUAGE')).toBe('English')
})

test('from the list of missing data the way leads back to where that was opened, however often he taps', async () => {
  for (const page of ['elogedit', 'missingdata', START_PAGE] as const) await pushPage(page)
  openQuickSetup(false)
  await singleQuickStartStep(quickSetup.steps[0])
  // Two taps at once must not take 'elogedit' off the stack as well.
  await Promise.all([leaveSetUp(), leaveSetUp()])
  expect(pageStack.pages.map(({ name }) => name)).toEqual(['home', 'elogedit'])
})

test.each([
  { licence: 'H204118367', isAsked: true },
  { licence: 'H204118367 MO', isAsked: false },
])('who is told that $licence lacks something finds where to enter it', ({ licence, isAsked }) => {
  // A number without a state after it is incomplete, so the step must be on offer.
  lte.driverLicense = licence
  openQuickSetup(false)
  expect(quickSetup.steps.some(({ page }) => page === 'qs_dotnumber')).toBe(isAsked)
})
