/*
 * Runs the agreement against a simulated carrier and phone, from both sides: a driver who accepts
 * the terms on the page, and one whose acceptance is so far known only to the phone. The checks
 * read the page stack, the stored settings and the carrier's own record.
 */
import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { loadMemorySnapShot } from '../../config/snapshot/loadMemorySnapShot.ts'
import { pageStack, pushPage, topPage } from '../../core/screen/pages/pageStack.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { welcome } from '../beginWork.ts'
import { agreeToTerms } from './userAgreement.ts'

test('a driver who agrees is asked for his rules next, and the carrier knows that he agreed', async () => {
  const carrier = openCarrier()
  await driverPhone(carrier)
  const marcus = carrier.driver('Marcus')
  signIn(marcus)
  await loadMemorySnapShot()
  // Differs from the 2 that `agreeToTerms` stores, so the check below fails if the first rules are
  // not written.
  await storeSettings({ RESTART_CYCLE: 4 })
  await pushPage('home')
  await pushPage('elogedit')
  await pushPage('useragreement')

  // A double tap.
  await Promise.all([agreeToTerms(), agreeToTerms()])
  expect(marcus.agreedAt).toBeGreaterThan(0)
  expect(pageStack.pages.map(({ name }) => name)).toEqual(['home', 'elogedit', 'quicksetup'])
  expect(configNumber('RESTART_CYCLE')).toBe(2)
  expect(lte).toMatchObject({ restartCycle: 2, changes: 1, companyName: 'Spring River Freight Lines' })
})

test('who has agreed without a network is not asked again by a start whose carrier has not heard of it', async () => {
  await driverPhone(openCarrier())
  await storeSettings({ AGREED_TO_TERMS: 1781092740000 })
  await pushPage('home')
  // The reply's 0 falls back to the stored time, so `settleAgreement` opens its gate without
  // pushing the agreement page.
  await welcome({ AGREEMENT: 0 })
  expect([topPage(), appState.agreedToTerms]).toEqual(['home', 1781092740000])
})
