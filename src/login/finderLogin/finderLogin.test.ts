/*
 * Plays the administrator's way from the login page to the list of trucks, with a simulated
 * carrier and a clock that the tests move by hand. Each test starts from the same tablet, already
 * paired for company 7, so a changed or unchanged company number tells whether a login reached the
 * pairing. The last test covers the long press that opens the administrator's mode.
 */
import { expect, onTestFinished, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { getUserKey } from '../../config/signIn.ts'
import { resetToPages, topPage } from '../../core/screen/pages/pageStack.ts'
import { SECOND } from '../../core/text/units.ts'
import { cancelAll } from '../../core/time/timers.ts'
import { appState } from '../../records/app/appState.ts'
import { referenceLists } from '../../records/carrier/referenceLists.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { adminLogin } from './adminLogin.ts'
import { pressLogo, releaseLogo } from './adminMode.ts'

/** On the login page of a tablet that is paired for company 7. */
async function loginPage() {
  const time = steppedTime('2026-06-10T13:00')
  // Timers still waiting at the end of a test would otherwise reach into the next one.
  onTestFinished(cancelAll)
  const carrier = openCarrier()
  const phone = await driverPhone(carrier)
  await resetToPages('home', 'login')
  Object.assign(tabletPair, { companyID: 7, assetID: 41 })
  appState.adminMode = true
  const { email, password } = carrier.driver('Dale')
  return { time, carrier, phone, email, password }
}

test('an administrator comes to the finder, and no driver is signed in', async () => {
  const { time, carrier, email, password } = await loginPage()
  // Not awaited, because the clock moves only with `time.passes` below, which an await here would
  // hold up.
  void adminLogin({ email, password })
  await time.passes(SECOND)
  expect([topPage(), getUserKey()]).toEqual(['findstuff', ''])
  expect(referenceLists.assetList).toHaveLength(carrier.holdings.assets.length)
  expect(tabletPair).toMatchObject({ connectLoggedOut: 900_000 })
  expect(tabletPair.companyID).not.toBe(7)
})

test.each([
  { when: 'the password is wrong', trouble: undefined, title: 'LOGIN' },
  { when: 'the server is away', trouble: { kind: 'down' } as const, title: 'LOGIN' },
])('when $when a paired tablet stays as it is', async ({ trouble, title }) => {
  const { time, carrier, phone, email } = await loginPage()
  carrier.suffer(trouble)
  void adminLogin({ email, password: 'mistyped' })
  // One second more than the 30 that the login request may take, so a server that never answers
  // has timed out by now.
  await time.passes(31 * SECOND)
  expect([topPage(), tabletPair.companyID, phone.dialogs.open.at(-1)?.title]).toEqual(['login', 7, title])
})

test('a carrier without trucks has nothing to find', async () => {
  const { time, carrier, phone, email, password } = await loginPage()
  // The login itself still succeeds; it is the empty list that brings up the message instead of
  // the finder.
  carrier.holdings.assets = []
  void adminLogin({ email, password })
  await time.passes(SECOND)
  expect([topPage(), phone.dialogs.open.at(-1)?.title]).toEqual(['login', 'FIND FAILED'])
})

test('only one press of three seconds on the logo turns the page into the administrator’s', async () => {
  const { time } = await loginPage()
  appState.adminMode = false
  pressLogo()
  await time.passes(2 * SECOND)
  // Without the cancelling, the first press would fire at three seconds, one second into the
  // second press, and the check for false below would fail. The second press has to last its own
  // full three seconds: two before that check and one after it.
  releaseLogo()
  pressLogo()
  await time.passes(2 * SECOND)
  expect(appState.adminMode).toBe(false)
  await time.passes(SECOND)
  expect(appState.adminMode).toBe(true)
})
