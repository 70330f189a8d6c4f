// The carrier's settings may come at any moment: what the driver has chosen stays, and so does what he wasn't asked for.
import { expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../sim/carrier/driverPhone.ts'
import { steppedTime } from '../../../sim/time.ts'
import { configNumber, storeSettings } from '../../config/settings.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { currentRules } from '../../hos/rules/fromSettings.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { loadMobileSettings } from '../../server/mobileSettings.ts'
import { doneQuickStart } from './doneQuickStart.ts'
import { endQuickSetup } from './endQuickSetup.ts'
import { openQuickSetup } from './openQuickSetup.ts'
import { storeOption } from './options/options.ts'
import { changeCountry } from './rules/rulesDraft.ts'
import { rulesSteps } from './rules/rulesSteps.ts'

const [rulesStep] = rulesSteps

/** Dale has just signed in on a new phone, and nothing has come from his carrier yet. */
async function newPhone() {
  const time = steppedTime()
  const carrier = openCarrier()
  await driverPhone(carrier)
  const dale = carrier.driver('Dale')
  signIn(dale)
  appState.memorySnapShotLoaded = true
  // Marks the phone as one that still waits for its first settings. The test about the yard move
  // sets this back to 0.
  await storeSettings({ AWAITS_OWN_SETTINGS: 1 })
  return {
    carrier,
    time,
    // A function, so that each check reads what the carrier holds at that moment and not what it
    // held when the phone was set up.
    copy: () => carrier.holdings.profiles[dale.id],
    async ends() {
      // This is the regular end: first the driver finishes, then the set-up closes, and the minute
      // leaves time for the changes to reach the carrier. A test that calls endQuickSetup alone
      // plays a driver who backs out.
      await doneQuickStart()
      endQuickSetup()
      await time.passes(MINUTE)
    },
  }
}

// The request leaves at 0 seconds, the set-up opens at 11 and is finished at 21. A reply after 20
// seconds therefore lands while it is open, one after 29 when it has closed.
test.each([
  { comes: 'during the set-up', after: 20 * SECOND },
  { comes: 'after it', after: 29 * SECOND },
])('a profile that comes $comes isn’t emptied at the carrier', async ({ after }) => {
  const { carrier, copy, ends, time } = await newPhone()
  carrier.suffer({ kind: 'slow', ms: after, times: 1 })
  void loadMobileSettings()
  await time.passes(11 * SECOND)
  openQuickSetup(true)
  await time.passes(10 * SECOND)
  await ends()
  // Loads once more, undelayed, so that the check below also sees what the carrier has kept. Had
  // the set-up sent its empty fields, they would come back here.
  await loadMobileSettings()
  expect(lte).toMatchObject({
    driverName: 'Dale Hutchins',
    companyName: 'Spring River Freight Lines',
    changes: 0,
  })
  expect(copy().profile).toMatchObject({ driverName: 'Dale Hutchins' })
})

test('an address entered in the set-up outlasts a reply that was on its way when it ended', async () => {
  const { carrier, copy, ends, time } = await newPhone()
  await loadMobileSettings()
  openQuickSetup(false)
  lte.companyCity = 'Carthage'
  // The set-up ends after 1 second and the reply lands after 4. It was asked for before the new
  // city was sent, so it must not put the old one back. The delay applies to one request only.
  carrier.suffer({ kind: 'slow', ms: 4 * SECOND, times: 1 })
  void loadMobileSettings()
  await time.passes(SECOND)
  await ends()
  expect([lte.companyCity, copy().profile?.companyCity]).toEqual(['Carthage', 'Carthage'])
})

test('an option stays as the driver has set it, though the carrier hears of it only at the end', async () => {
  const { ends } = await newPhone()
  await loadMobileSettings()
  openQuickSetup(false)
  storeOption('DAYS_CERT_REQ', 3)
  await loadMobileSettings()
  // Looked at before the set-up ends, too: the load in between must not undo a choice that the
  // carrier doesn't know of yet.
  expect(configNumber('DAYS_CERT_REQ')).toBe(3)
  await ends()
  expect(configNumber('DAYS_CERT_REQ')).toBe(3)
})

// The last driver tries to pick Canada as well, but the carrier has reserved the rules for itself,
// so his pick must leave the country at 0.
test.each([
  { who: 'only looks at the rules', byCarrier: {}, country: 0 },
  { who: 'picks Canada', picksCanada: true, byCarrier: {}, country: 1 },
  { who: 'may not pick', picksCanada: true, byCarrier: { CompanySetRules: 'true' }, country: 0 },
])('the carrier’s first rules come after the step: who $who is judged by what he has', async (driver) => {
  const { carrier, copy, ends } = await newPhone()
  // The carrier says Country 0 in every case, so a 1 at the end can only be the driver's own pick.
  const Rules = { Cycle: 1, RestartCycle: 2, Country: 0, ShortHaul100Exception: 1, ...driver.byCarrier }
  carrier.holdings.settings = { Rules }
  // Keeps the carrier's rules away until the step has been entered and left. The load after it
  // brings them for the first time.
  carrier.suffer({ kind: 'down' })
  openQuickSetup(true)
  await rulesStep.enter?.()
  if (driver.picksCanada) changeCountry(CANADIAN_RULES)
  await rulesStep.leave?.()
  carrier.suffer()
  await loadMobileSettings()
  // Picking a country replaces the country alone: the US cycle 1 and the short-haul exception are
  // still taken from the carrier, even for the driver who picked Canada.
  expect(currentRules(todayMidnight())).toMatchObject({
    isCanadianRuleSet: driver.country === 1,
    cycle: { us: 1, canadian: 3 },
    shortHaul100: true,
  })
  // CYCLE follows the country that applies: 3, the Canadian cycle, for the driver who picked
  // Canada, and 1, the US cycle, for the other two.
  expect([configNumber('CYCLE'), lte.ruleCountry]).toEqual([driver.country ? 3 : 1, driver.country])
  await ends()
  // Only a real pick has to reach the carrier. There it replaces Cycle 1 and RestartCycle 2 by 3
  // and 3.
  if (driver.country) expect(copy().rules).toMatchObject({ Country: 1, Cycle: 3, RestartCycle: 3 })
})

test('who has the rules before him when the carrier’s come sees those, and keeps them', async () => {
  const { carrier, copy, ends } = await newPhone()
  openQuickSetup(true)
  await rulesStep.enter?.()
  // Comes between entering and leaving the step, so what the driver leaves with must be the
  // carrier's cycle and not the values the step was opened with.
  carrier.holdings.settings = { Rules: { Cycle: 1 } }
  await loadMobileSettings()
  await rulesStep.leave?.()
  // Taken away again before the end, so a later load can't supply the 1 that is checked below.
  carrier.holdings.settings = {}
  await ends()
  expect([configNumber('US_CYCLE_SELECTION'), copy().rules?.Cycle]).toEqual([1, 1])
})

test('a move that the carrier allows during the set-up stays allowed', async () => {
  const { copy, ends } = await newPhone()
  // The phone starts with the move forbidden, so the 1 at the end must come from the load during
  // the set-up. Ending the set-up must not write the 0 it was opened with back to the phone or to
  // the carrier.
  await storeSettings({ AWAITS_OWN_SETTINGS: 0, ALLOW_YARD: 0 })
  openQuickSetup(false)
  await loadMobileSettings()
  await ends()
  expect([configNumber('ALLOW_YARD'), copy().rules?.AllowYard]).toEqual([1, 1])
})

test('a move that nobody signed for isn’t told to the carrier, either, when the driver backs out', async () => {
  const { copy, time } = await newPhone()
  await loadMobileSettings()
  await storeSettings({ ALLOW_YARD: 0 })
  openQuickSetup(true)
  lte.allowYard = true
  // Called without doneQuickStart, so the driver has not confirmed anything, and the changed value
  // in memory must not be sent as his.
  endQuickSetup()
  await time.passes(MINUTE)
  expect(copy().profile).toMatchObject({ allowYard: false })
})

test('half a name from a first set-up that the app didn’t survive gives way to the carrier’s', async () => {
  await newPhone()
  await loadMobileSettings()
  // Set as if something were waiting to be sent. The half-typed name below must not profit from it
  // and outlast the carrier's.
  lte.changes = 1
  openQuickSetup(true)
  lte.companyName = 'Sp'
  // As the next run begins.
  lte.quickSetupInProcess = 0
  await loadMobileSettings()
  expect(lte.companyName).toBe('Spring River Freight Lines')
})
